// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { useAuthStore } from '@/session/authStore'
import { getOrCreateDeviceId, setAssetNo } from '@/session/deviceIdentity'
import { AppDialogHost } from '@/ui/dialogs/AppDialogHost'
import { ADMIN, signIn } from '../../../test/accounts'
import { devServer } from '../../../test/devServer'
import { DeviceAssetScreen } from './DeviceAssetScreen'

/**
 * One server serves both tests, so its data and moods are set back before each.
 */
const server = devServer()

beforeEach(async () => {
  server.state.reset()
  server.moods.calm()
  // The number is kept on the device and not on the server, so resetting the server does not clear
  // it.
  await setAssetNo('')
})
afterEach(cleanup)

const press = (label: string) => fireEvent.click(screen.getByText(label))
/**
 * Reads what the server was told, not what the screen shows. It is undefined before any report and
 * null after a release, so toBeNull also proves that a report came.
 */
const boundTo = async () => server.state.devices.report(await getOrCreateDeviceId())?.asset_no

test('a device is bound, moved and released, and the platform learns of each', async () => {
  await signIn(ADMIN)
  // The dialog host is rendered alongside because the questions to confirm appear there and not in
  // the screen.
  render(
    <>
      <DeviceAssetScreen />
      <AppDialogHost />
    </>,
  )
  await screen.findByText('未绑定')
  press('绑定')
  await screen.findByText('RV-T-0101')
  expect(screen.getByText('平板 · MatePad 11 · 维修中')).toBeTruthy()
  expect(screen.getByText('satellite_messenger · 北斗短报文终端 · 在役')).toBeTruthy()
  // With nothing bound there is nothing to release.
  expect(screen.queryByText('不绑定')).toBeNull()

  press('RV-T-0101')
  // Both the picker and the dialog have a '取消'; the last one belongs to the dialog. The picker
  // stays open, so the same entry can be pressed again.
  fireEvent.click(screen.getAllByText('取消').at(-1) as HTMLElement)
  press('RV-T-0101')
  expect(screen.getByText('确认将本机绑定为 RV-T-0101？')).toBeTruthy()
  press('确认')
  await screen.findByText('更换')
  // The report is sent without being awaited, so the screen may change before the server knows.
  await waitFor(async () => expect(await boundTo()).toBe('RV-T-0101'))

  press('更换')
  // The tag comes from the server's list, so it also shows that the first report was taken in.
  await screen.findByText('本机')
  press('RV-T-0102')
  // This number is already bound to another device in the server's data, hence the other question.
  expect(screen.getByText('RV-T-0102 已被其他设备绑定，确认转绑到本机？')).toBeTruthy()
  press('确认')
  await waitFor(async () => expect(await boundTo()).toBe('RV-T-0102'))

  press('更换')
  fireEvent.click(await screen.findByText('不绑定'))
  expect(screen.getByText('确认解除本机与 RV-T-0102 的绑定？')).toBeTruthy()
  press('确认')
  await screen.findByText('未绑定')
  await waitFor(async () => expect(await boundTo()).toBeNull())
})

test('the list needs a user, and can be asked for again after a failure', async () => {
  await useAuthStore.getState().logout()
  render(<DeviceAssetScreen />)
  press('绑定')
  await screen.findByText('需要先登录才能读取台账。')
  // Takes the first screen away, as getByText fails when it finds two matches.
  cleanup()

  await signIn(ADMIN)
  // Refuses a single request, so the one sent by '刷新' gets the list.
  server.moods.refuse(403, { path: '/device-assets', times: 1, detail: '没有权限' })
  render(<DeviceAssetScreen />)
  press('绑定')
  await screen.findByText('没有权限')
  press('刷新')
  await screen.findByText('RV-T-0101')
})
