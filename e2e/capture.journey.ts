/*
 * Records drives on the simulated desk, and imports a log on a phone, then compares what the dev
 * server stored with what was put in. Broken connections, refusals, a killed page and a change of
 * user come in between. The fixes that the desk delivered are kept in the test itself, so they
 * outlive the page and can be held against the server's track. Each trouble is confirmed by a
 * request or a count on the screen before the next step relies on it.
 */
import { readFileSync } from 'node:fs'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { beginSignedIn, newDesk, newPhone, openApp, openSettings, openTab, press, server, signIn, signOut } from './app'
import { keptUntil } from './appFiles'
import { type Fix, missingFixes, only, openCapture, openDesk, startRecording, stopRecording } from './drive'

/** The app's process dies at once, without a word to the page. */
async function kill(page: Page) {
  // Chrome crashes the page's process at this address, so the navigation itself is bound to fail
  // and its error is dropped.
  await page.goto('chrome://crash').catch(() => {})
  await page.close()
}

/** Waits until a batch was answered so; 0 is a broken connection. */
const met = (status: number) => {
  // Only requests after this call count, so call it right after the mood is set; an earlier answer
  // with the same status doesn't satisfy it.
  const before = server.state.requestsTo('/points').length
  const since = () => server.state.requestsTo('/points').slice(before)
  return expect.poll(() => since().map((request) => request.status)).toContain(status)
}

test('a drive through dead zones, a kill and a failing server arrives whole', async () => {
  const delivered: Fix[] = []
  const context = await newDesk()
  let { page, app } = await openDesk(context, delivered)
  await beginSignedIn(app)
  await openCapture(page, app)
  await startRecording(app)

  const reachable = server.moods.unreachable()
  // At ten fixes a second that is about a hundred, none of which can be sent yet.
  await page.waitForTimeout(10_000)
  const driven = Date.now()
  // Once the phone has stored something later than this moment, all fixes up to it have to survive
  // the kill.
  await expect.poll(() => keptUntil(page)).toBeGreaterThan(driven)
  await kill(page)
  const killedAt = Date.now()

  ;({ page, app } = await openDesk(context, delivered))
  await openCapture(page, app)
  await press(app, '接着记录')
  await page.waitForTimeout(3000)
  reachable()
  server.moods.refuse(503, { path: '/points', times: 1 })
  await met(503)
  // A batch whose answer is lost has to be sent again, and the server then has to recognise the
  // points it already holds.
  server.moods.loseAnswer({ path: '/points', times: 1 })
  await met(0)
  // Some part of the track reached the server more than once, so the checks below do cover
  // repeats.
  const sentAgain = () => Object.values(only(server.state.tracks.list()).received).some((times) => times > 1)
  await expect.poll(sentAgain).toBe(true)
  const stoppedAt = await stopRecording(app)

  const track = only(server.state.tracks.list())
  const { points, conflicts } = track
  expect(conflicts).toEqual([])
  const numbers = points.map((point) => point.sequence_no)
  // Fails on a repeated number as well as on a wrong order: 1, 2, 2 would be compared with 1, 2.
  expect(numbers).toEqual([...new Set(numbers)].sort((a, b) => a - b))
  const times = points.map((point) => point.device_time)
  expect(times).toEqual([...times].sort((a, b) => a - b))

  // The first point recorded after the kill. Without one, the 0 fails the next check.
  const goesOnAt = times.find((time) => time > killedAt) ?? 0
  expect(goesOnAt).toBeGreaterThan(killedAt)
  const lost = missingFixes(track, delivered, stoppedAt)
  // Fixes may be missing only between the last confirmed storing and the first point after the
  // restart. With these at second 100 and 108, a gap at 104 is accepted, one at 99 or 109 is not.
  expect(lost.filter(({ timestamp }) => timestamp <= driven || timestamp > goesOnAt)).toEqual([])
})

test('who hands the phone on has sent the drive, or knows who gets it out', async () => {
  const { page, app } = await openDesk(await newDesk(), [])
  await beginSignedIn(app)
  // The label has three characters, so "待上传25" gives 25. Without a number it gives NaN, which is
  // never above 20, and the poll goes on.
  const waiting = async () => Number((await app.getByText('待上传').locator('..').textContent())?.slice(3))
  const driveInVain = async () => {
    // Still in force when the function returns; the caller decides whether the server recovers
    // before the sign-out ends.
    server.moods.refuse(503, { path: '/tracks' })
    await openCapture(page, app)
    await press(app, '开始轨迹')
    // Permission is asked for on the first drive only. Waiting for either button comes first,
    // since count() doesn't wait.
    await app.getByRole('button', { name: /好的，去授权|停止轨迹/ }).waitFor()
    if (await app.getByRole('button', { name: '好的，去授权' }).count()) await press(app, '好的，去授权')
    await expect.poll(waiting).toBeGreaterThan(20)
    await press(app, '停止轨迹')
    await app.getByRole('button', { name: '开始轨迹' }).waitFor()
    // Read after the stop, when the drive adds no more points.
    const recorded = await waiting()
    await openTab(app, '我的')
    await signOut(app)
    await app.getByText('先把没传完的数据传上去，只要几秒。').waitFor()
    return recorded
  }

  const first = await driveInVain()
  server.moods.calm()
  await app.getByPlaceholder('邮箱或手机号').waitFor()
  const [track] = server.state.tracks.list()
  expect([track?.points.length, track?.finished]).toEqual([first, true])

  await signIn(app, '13800000001')
  const second = await driveInVain()
  await app.getByText(`还有 ${second} 条没传完`).waitFor()
  await press(app, '仍要退出')
  // The server takes uploads again before the next user signs in, so only the app itself can hold
  // back the first user's points.
  server.moods.calm()
  await signIn(app, '13800000009')
  // Time for a pass of the background sync: nothing may go out under the new name.
  await page.waitForTimeout(11_000)
  expect(server.state.tracks.list()).toHaveLength(1)

  await openSettings(app)
  await app.getByRole('button', { name: '本机未上传数据' }).click()
  await app.getByText(`1 条旅程 · ${second} 个轨迹点 · 0 条过点`).waitFor()
  const [download] = await Promise.all([page.waitForEvent('download'), press(app, '导出 JSON')])
  const { owners } = JSON.parse(readFileSync(await download.path(), 'utf8'))
  // The export still names the user who drove, though another one is signed in.
  expect(owners).toMatchObject([{ userId: 'user-linyuan', journeys: [{ points: { length: second } }] }])
})

/**
 * One RMC and one GGA sentence for each of 450 seconds, which make one point together. Second 250
 * gives the time 080410 and the latitude 4010.2500, that is 40 degrees and 10.25 minutes.
 */
const LOG = Array.from({ length: 450 }, (_, second) => {
  const time = new Date(Date.UTC(2026, 4, 1, 8, 0, second)).toISOString().slice(11, 19).replaceAll(':', '')
  const latitude = `40${(10 + second / 1000).toFixed(4)}`
  return `$GNRMC,${time}.00,A,${latitude},N,09425.0000,E,20.0,45.0,010526,,,A*00
$GNGGA,${time}.00,${latitude},N,09425.0000,E,1,12,0.8,1100,M,0,M,,*00`
}).join('\n')

test('a log is imported and uploaded; a file that is none changes nothing', async () => {
  const page = await openApp(await newPhone())
  await beginSignedIn(page)
  await page.goto(`${server.url}/capture`)

  const choose = async (name: string, content: string) => {
    // The wait has to begin before the click, or the chooser could open unnoticed.
    const [chooser] = await Promise.all([
      page.waitForEvent('filechooser'),
      page.getByRole('radio', { name: /导入日志/ }).click(),
    ])
    await chooser.setFiles({ name, mimeType: 'text/plain', buffer: Buffer.from(content) })
  }
  const trackLine = () => page.getByText(/^轨迹：track-/).textContent()

  // The track that was there before the page was opened comes back from its file, once the user is known.
  await page.getByText(/^\S+ · dev-/).waitFor()
  let before = await trackLine()
  // Settled means two equal readings a second apart. The last one stays in "before" and is what
  // the refused file is measured against.
  const isSettled = async () => {
    const last = before
    before = await trackLine()
    return before === last
  }
  await expect.poll(isSettled, { interval: 1000 }).toBe(true)
  await choose('notes.txt', '今天的油箱加满了。')
  await page.getByText('文件中没有识别到 GGA / RMC 轨迹语句。').waitFor()
  expect(await trackLine()).toBe(before)

  await choose('stage.nmea', LOG)
  await page.getByText('450').first().waitFor()
  await press(page, '立即上传')
  const uploaded = () => page.getByText('已上传').locator('..').textContent()
  await expect.poll(uploaded).toBe('已上传450')
  // Another input ends the imported track.
  await page.getByRole('radio', { name: /系统定位/ }).click()
  await expect.poll(() => server.state.tracks.list()[0]?.finished).toBe(true)
  // Numbers from 1 to 450 without a gap also show that the refused file left no point behind.
  expect(only(server.state.tracks.list()).points.map((point) => point.sequence_no)).toEqual(
    Array.from({ length: 450 }, (_, index) => index + 1),
  )
})
