/*
 * Drives the report functions against a dev server and reads back what it recorded. Before each
 * test the server and the simulated store failures are reset, and a fresh login gives the token.
 * The device id stays the same throughout, because deviceIdentity keeps its promise for the whole
 * run. The asset number is kept at module level as well, so the first two tests depend on their
 * order.
 */
import { beforeEach, expect, test } from 'vitest'
import { version } from '../../package.json'
import { devServer } from '../../test/devServer'
import { failing } from '../../test/platform/secureStore'
import { loginWithIdentity } from './authApi'
import { getOrCreateDeviceId, setAssetNo } from './deviceIdentity'
import { fetchDeviceAssetOptions, reportThisDevice, reportThisRoadbookDownload } from './deviceReports'

const server = devServer()
let accessToken = ''
let deviceId = ''

beforeEach(async () => {
  server.state.reset()
  server.moods.calm()
  Object.assign(failing, { read: false, write: false, delete: false })
  const admin = { identity: '13800000009', password: 'ranvik-demo', clientType: 'mobile' }
  accessToken = (await loginWithIdentity(admin)).accessToken
  deviceId = await getOrCreateDeviceId()
})

test('a device that cannot read its asset number sends no report that would unbind it', async () => {
  // Takes effect only while no asset number has been read or set in this run. Once setAssetNo has
  // filled the module's variable, readAssetNo leaves the store alone and the report would go out
  // despite the failure.
  failing.read = true
  await reportThisDevice(accessToken)
  expect(server.state.devices.report(deviceId)).toBeUndefined()
})

test('the platform sees which of its devices this is', async () => {
  await setAssetNo('rv-t-0101')
  await reportThisDevice(accessToken)
  expect(server.state.devices.report(deviceId)).toMatchObject({ app_version: version, asset_no: 'RV-T-0101' })
  const options = await fetchDeviceAssetOptions({ accessToken, deviceId })
  expect(options[0]).toEqual({
    assetNo: 'RV-T-0101',
    deviceType: 'tablet',
    model: 'Tab Active5',
    status: 'in_service',
    bound: true,
    boundToThisDevice: true,
  })
  await setAssetNo('')
  await reportThisDevice(accessToken)
  // Null and not undefined: a report did arrive, and it carries an explicit null.
  expect(server.state.devices.report(deviceId)?.asset_no).toBeNull()
})

test('a downloaded roadbook is reported', async () => {
  const download = { eventId: 'event', stageId: 'stage', roadbookId: 'roadbook', roadbookVersionId: 'version' }
  await reportThisRoadbookDownload(accessToken, download)
  expect(server.state.devices.downloads).toHaveLength(1)
})

test('reports never fail, the list of devices says why', async () => {
  server.moods.unreachable()
  await reportThisDevice(accessToken)
  server.moods.calm()
  // The 403 comes out with the server's own detail, the 500 below with the fallback text given to
  // fetchMobile.
  server.moods.refuse(403, { detail: '没有权限' })
  await expect(fetchDeviceAssetOptions({ accessToken, deviceId })).rejects.toThrow('没有权限')
  server.moods.calm()
  server.moods.refuse(500, { detail: '' })
  await expect(fetchDeviceAssetOptions({ accessToken, deviceId })).rejects.toThrow('读取资产编号清单失败。')
})
