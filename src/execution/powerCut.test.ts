/*
 * Plays whole stages on a simulated phone against a simulated server, ends them by a kill or a
 * loss of power, and checks what the next launch restores and what reaches the server. Each test
 * begins after the same setup, with both stages downloaded and old enough to be kept. Most then
 * start a run, drive for a while, cut the phone off and come back as the same user. Where sending
 * matters, they resume and sync before they look at the server.
 */
import { beforeEach, expect, test } from 'vitest'
import { devServer } from '../../test/devServer'
import { freshPhone } from '../../test/phone'
import { deleteFile } from '../../test/platform/files'
import { StagePhone } from '../../test/stagePhone'

// What a battery that dies leaves of a stage: all that was half a minute old.

const phone = freshPhone()
const stage = new StagePhone(phone)
const LIN = 'user-linyuan'
const EVENT = 'event-yadan'
const [FIRST, SECOND] = ['stage-yadan-1', 'stage-yadan-2']

beforeEach(async () => {
  await stage.enter(LIN)
  await stage.download(EVENT, SECOND)
  await stage.download(EVENT, FIRST)
  await stage.check()
  // Five minutes are ten times the half minute that a battery can take, so a test loses only what
  // it did itself.
  await phone.wait(300_000)
})

/**
 * The same user has to sign in again, since the stored queue carries a user id.
 */
async function comeBack(): Promise<void> {
  await phone.launch()
  await stage.enter(LIN)
}

// 31 is the tightest case: the start is then just one second older than the half minute.
test.each([31, 45, 80])('a start is there when the battery dies %i s later', async (seconds) => {
  const trackId = await stage.start()
  await stage.drive(seconds)
  await phone.losePower()
  await comeBack()
  expect(stage.run.execution).toMatchObject({ status: 'running', context: { trackId } })
})

// The seconds count from the finish. 20 of them pass without a server and the rest after one sync,
// so 31 leaves 11 more before the battery dies.
test.each([31, 45, 80])('a finish is there when the battery dies %i s later', async (seconds) => {
  await stage.start()
  await stage.drive(320)
  devServer().moods.unreachable()
  await stage.finish()
  await phone.wait(20_000)
  devServer().moods.calm()
  await stage.sync()
  await phone.wait((seconds - 20) * 1000)
  await phone.losePower()
  await comeBack()
  // Either status proves that the end was kept, whether or not the server has it yet. A run that
  // is 'running' again would fail.
  expect(stage.run.execution.status).toMatch(/sync_failed|completed/)
})

test("another phone's waypoints and distance are there when the battery dies after they were taken over", async () => {
  await stage.start()
  stage.run.markNodePassed('1', 0)
  stage.run.markNodePassed('2', 1)
  stage.run.calibrateTotal(6800)
  await stage.drive(40)
  await phone.losePower()
  await comeBack()
  const { execution, odometer } = stage.run
  expect(execution.passedItemIds).toEqual(['1', '2'])
  // The total is the raw distance less its offset, which is 6800 right after the calibration. How
  // much of the 40 seconds survives is open, so the metres driven since can only raise it.
  expect(odometer.rawTraveledM - odometer.totalOffsetM).toBeGreaterThanOrEqual(6800)
})

test('the waypoints of the second stage are its own, whatever the battery took of the two files', async () => {
  await stage.start()
  await stage.drive(60)
  await stage.finish()
  stage.workbench.getState().selectStage(SECOND)
  await stage.check()
  const trackId = await stage.start()
  await stage.drive(90)
  await phone.kill()
  // The queue is the first stage's again.
  await deleteFile('ranvik-node-pass-queue.json')
  await deleteFile('ranvik-node-pass-queue-log')
  await comeBack()
  // No queue file is left to name a track, so this one has to come from the restored run.
  expect(stage.run.nodePassQueue.trackId).toBe(trackId)
  stage.pass(3)
  await stage.sync()
  // The pass has to arrive under the second stage's track, and once.
  expect(devServer().state.nodePasses.of(trackId)).toHaveLength(1)
})

test('a stage that waits for its start goes on waiting, also when the battery took its selection', async () => {
  const { loadStageTasks, selectStage } = stage.workbench.getState()
  selectStage(SECOND)
  phone.state.setTrackContext({ userId: LIN, eventId: EVENT, stageId: SECOND })
  await stage.check()
  const { trackId } = phone.state
  // Five rounds of 10 seconds make 50, enough for the waiting stage to be older than the half
  // minute. The tasks are loaded anew in each round, while the stage waits.
  for (let waited = 0; waited < 50; waited += 10) {
    await stage.drive(10)
    await stage.untilDone(loadStageTasks(stage.accessToken, EVENT))
  }
  await phone.losePower()
  await comeBack()
  await stage.sync()
  expect(stage.workbench.getState().selectedStageId).toBe(SECOND)
  expect(stage.run.execution).toMatchObject({ status: 'ready', context: { trackId } })
  // The server has to know the same track under the second stage, not a new one or one of the
  // first.
  expect(devServer().state.tracks.get(trackId)).toMatchObject({ stageId: SECOND, finished: false })
})

// The middle value names the method of the phone that is called, the last one the seconds between
// the confirmation and that call.
test.each([
  ['kills the app', 'kill', 2],
  ['has no battery left', 'losePower', 2],
  ['has no battery left soon after the end was carried out', 'losePower', 15],
] as const)('an end that was confirmed holds on a phone that %s', async (_, die, seconds) => {
  const { stageEnds } = await import('./finish/confirmedEnd')
  const run = await stage.start()
  await stage.drive(40)
  const note = { early: true, reason: '车辆故障' }
  await stageEnds.keep({ run, note, at: Date.now() })
  // Two seconds are far less than the half minute, so the confirmation can't wait to be written
  // with the rest.
  await phone.wait(seconds * 1000)
  // Only the row with 15 seconds carries the end out before the phone dies; in the others it is
  // merely noted.
  if (seconds > 10) await stage.finish(note)
  await phone[die]()
  await comeBack()
  await stage.resume()
  await stage.drive(20)
  await stage.sync()
  expect(stage.run.execution.status).toBe('completed')
  const track = devServer().state.tracks.get(run)
  expect(track).toMatchObject({ finished: true, finishNote: note })
  // The 40 seconds before the end give 40 points. The 20 driven after the return must add none.
  expect(track?.points).toHaveLength(40)
})

test('all of a stage that had no network arrives with the first try, its waypoints too', async () => {
  // The lifetime is set before the sign-in so that the new token has it: it must outlast 650
  // seconds of driving and 15 minutes of waiting.
  devServer().state.accounts.lifetimes.access = 1e9
  stage.accessToken = phone.signIn(LIN)
  stage.workbench.getState().selectStage(SECOND)
  phone.state.setTrackContext({ userId: LIN, eventId: EVENT, stageId: SECOND })
  devServer().moods.unreachable()
  await stage.check()
  const run = await stage.start()
  stage.pass(1)
  for (let tries = 0; tries < 5; tries += 1) {
    await stage.sync()
    await stage.drive(130)
  }
  await stage.finish()
  devServer().moods.calm()
  // 900 seconds equal the longest delay between tries, so nothing waits for its time any more when
  // the one sync comes.
  await phone.wait(900_000)
  await stage.sync()
  expect(devServer().state.tracks.get(run)?.finished).toBe(true)
  expect(devServer().state.nodePasses.of(run)).toHaveLength(1)
  expect(stage.run.execution.status).toBe('completed')
})

test('a stage whose roadbook is gone goes on and gets it again, in whatever version, and outlasts the next kill as well', async () => {
  const trackId = await stage.start()
  const isGoingOn = () =>
    expect(stage.run).toMatchObject({
      execution: { status: 'running', context: { trackId } },
      restoreRejectedReason: null,
    })
  const roadbook = () => stage.workbench.getState().stageRoadbookCache[FIRST]
  stage.pass(1)
  await stage.drive(20)
  await phone.kill()
  await deleteFile('ranvik-roadbooks')
  // The version published here is not the one the run began with, so the roadbook that returns
  // later can't be the old one.
  const { versionId } = devServer().state.events.roadbooks.publish(EVENT, FIRST, Date.now())
  devServer().moods.unreachable()
  await comeBack()
  // Without a server and without a stored roadbook the run has to go on all the same, and survive
  // a second kill in that state.
  await stage.resume()
  isGoingOn()
  expect(roadbook()).toBeUndefined()
  await phone.kill()
  devServer().moods.calm()
  await comeBack()
  await stage.resume()
  await stage.sync()
  expect(roadbook()?.currentVersion.id).toBe(versionId)
  stage.pass(2)
  await stage.drive(60)
  await phone.kill()
  await comeBack()
  isGoingOn()
  await stage.resume()
  await stage.sync()
  // One pass is from before the roadbook was lost, the other from after its new version came; both
  // belong to the one track.
  expect(devServer().state.nodePasses.of(trackId)).toHaveLength(2)
})

const FIVE_DAYS_MS = 5 * 24 * 3_600_000

test('two dead batteries and a clock that is set in between take no run', async () => {
  const trackId = await stage.start()
  await stage.drive(400)
  stage.run.markNodePassed('1', 0)
  await stage.drive(320)
  // Sample times five days back lie far beyond CLOCK_JUMP_BACK_MS, where accumulateSample takes
  // the new sample as its starting point instead of ignoring all until the old time comes round
  // again.
  await phone.losePower(-FIVE_DAYS_MS)
  await comeBack()
  await stage.drive(10)
  phone.setClockTo(0)
  await stage.drive(10)
  await phone.losePower()
  await comeBack()
  expect(stage.run.execution).toMatchObject({ status: 'running', context: { trackId }, passedItemIds: ['1'] })
  // The two short drives since the first dead battery can't explain this: 20 seconds at
  // maxSpeedMps come to 1800 metres. The distance from before has to be there.
  expect(stage.run.odometer.rawTraveledM).toBeGreaterThan(12_000)
})

test('the gap that a dead battery leaves is explained, also without GPS and by a clock that is days behind', async () => {
  const trackId = await stage.start()
  await stage.drive(600)
  // Noted before the clock falls back, as the time that the reported gap is measured against.
  const diedAt = phone.rightNow
  await phone.losePower(-FIVE_DAYS_MS)
  await phone.launch()
  // With the location off, no GPS sample can tell the phone what time it is.
  phone.locationIs = 'off'
  await stage.enter(LIN)
  await stage.resume()
  const { flushDeviceEvents } = await import('@/capture/deviceEvents')
  await stage.untilDone(flushDeviceEvents({ accessToken: stage.accessToken, deviceId: 'dev-android-1234' }))
  // A missing event counts as time 0 below and so fails the comparison too.
  const gap = devServer()
    .state.tracks.get(trackId)
    ?.deviceEvents.find(({ event_type }) => event_type === 'cold_start_resume')
  // The last minutes of its file went with the battery.
  expect(Math.abs((gap?.occurred_at_ms ?? 0) - diedAt)).toBeLessThan(150_000)
})
