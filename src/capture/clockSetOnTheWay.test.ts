/*
 * Drives a stage without network, changes from an outside receiver to the phone's own fixes on the
 * way, restarts the app, and then compares what the server got with what was driven. It runs with
 * the phone's clock right, five minutes ahead and five days ahead, and expects the same outcome
 * each time.
 */
import { expect, test } from 'vitest'
import { devServer } from '../../test/devServer'
import { freshPhone } from '../../test/phone'
import { StagePhone } from '../../test/stagePhone'

const server = devServer()
const phone = freshPhone()
const stage = new StagePhone(phone)

test.each([
  ['is right', 0],
  ['is five minutes ahead', 300_000],
  ['is five days ahead', 5 * 24 * 3_600_000],
])('an outside receiver gives way to the phone, whose clock %s; then the app is killed', async (_, aheadMs) => {
  phone.setClockTo(aheadMs)
  await stage.enter('user-linyuan')
  await stage.download('event-yadan', 'stage-yadan-1')
  await phone.state.setSourceMode('nmea_direct')
  await stage.check()
  server.moods.unreachable()
  const trackId = await stage.start()
  const driven: number[] = []
  // Keeps the time of each fix, to be looked for among the points that arrive.
  const fix = () => void driven.push(phone.fix().device_time)
  await phone.wait(400_000, fix)
  // 改用手机定位
  const changed = phone.state.setSourceMode('gps_connector_mock')
  // The change of source is awaited only after this second, so time passes while it is under way.
  await phone.wait(1000)
  await changed
  // With the first fix of the phone's own.
  phone.hearSatellites()
  await phone.wait(120_000, fix)

  await phone.restart()
  await stage.enter('user-linyuan')
  // Imported here, since an import at the top would stay bound to the module from before the
  // restart.
  const { now } = await import('@/platform/clock')
  const offMs = now() - phone.rightNow
  await stage.resume()
  await phone.wait(60_000, fix)
  server.moods.calm()
  await stage.finish()
  for (let pass = 0; pass < 3; pass += 1) {
    await stage.sync()
    await phone.wait(60_000)
  }
  const track = server.state.tracks.list().find(({ id }) => id === trackId)
  const sent = (track?.points ?? []).map(({ device_time }) => device_time)
  const lost = driven.filter((at) => !sent.includes(at))
  expect(lost.length).toBeLessThan(4)
  expect(Math.abs(offMs)).toBeLessThan(1000)
})
