/*
 * Records drives on a simulated phone whose positions come from the satellites or from an outside
 * receiver. The desk page sets up the phone through ranvikDesk, the app inside it is operated like
 * any other, and the tracks in server.state show which source each point came from. The phone's
 * settings are made before sign-in and recording, except where the first test changes to the
 * receiver between two drives.
 */
import { expect, test } from 'vitest'
import { beginSignedIn, newDesk, press, server } from './app'
import { type Fix, missingFixes, only, openCapture, openDesk, startRecording, stopRecording } from './drive'

/** The system's location service gets this long before the satellites fill in. */
const GRACE_MS = 5000

test("a phone without Google's services records a drive by the satellites, then one by an outside receiver", async () => {
  const delivered: Fix[] = []
  const { page, app } = await openDesk(await newDesk(), delivered)
  await page.evaluate('ranvikDesk.setGoogle(false)')
  await beginSignedIn(app)
  await openCapture(page, app)

  const startedAt = Date.now()
  await startRecording(app)
  const points = () => only(server.state.tracks.list()).points
  // The first point must come more than 5000 ms after the start, which shows that the system's
  // service was given its time first.
  expect((points()[0]?.device_time ?? 0) - startedAt).toBeGreaterThan(GRACE_MS)
  await expect.poll(() => points().length).toBeGreaterThan(30)
  const stoppedAt = await stopRecording(app)
  const fixes = await page.evaluate<Fix[]>('ranvikDesk.log')
  const track = only(server.state.tracks.list())
  expect(new Set(track.points.map((point) => point.source))).toEqual(new Set(['system_gnss']))
  expect(missingFixes(track, fixes, stoppedAt)).toEqual([])

  await page.evaluate('ranvikDesk.setOutsideReceiver(true)')
  await app.getByRole('radio', { name: '原生直连' }).click()
  await press(app, '开始轨迹')
  // There are two tracks by now, so the last one is read. While it is missing or has no points,
  // the set is empty and the polling goes on.
  const sources = () =>
    new Set(
      server.state.tracks
        .list()
        .at(-1)
        ?.points.map((point) => point.source),
    )
  await expect.poll(sources).toEqual(new Set(['nmea_direct']))
})

test('a stage can be started with an outside receiver beside a phone that is a minute ahead', async () => {
  const { page, app } = await openDesk(await newDesk(), [])
  // The clock is moved by 70,000 ms, which is 70 seconds. The check before the start must still
  // find the receiver's fix recent.
  await page.evaluate('ranvikDesk.setOutsideReceiver(true), ranvikDesk.setClock(70_000)')
  await beginSignedIn(app)
  await openCapture(page, app)
  await app.getByRole('radio', { name: '原生直连' }).click()
  await page.evaluate("ranvikDesk.openApp('/stage-tasks?tab=stages')")
  await app.getByRole('button', { name: '开始赛事', exact: true }).first().click()
  await press(app, '直接开始')
  await press(app, '开始检查')
  await press(app, '好的，去授权')
  await app.getByText('检查通过，可以发车').waitFor()
  expect(only(server.state.tracks.list()).prechecks).toMatchObject([{ has_recent_fix: true }])
})
