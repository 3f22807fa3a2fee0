/*
 * Takes a simulated phone and a test server through a stage's life: the check before it, the
 * start, driving, the finish, a killed app, a dead battery and a takeover by another phone. Most
 * tests act through `stage`, which wraps the shared `phone`, and then compare the phone's current
 * `trackId` and run status with what `devServer()` has stored. What they guard is mainly that a
 * check, a start and a free recording each land on the right track. App modules are imported
 * inside the tests, at the moment they are needed.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { devServer } from '../../../test/devServer'
import { freshPhone } from '../../../test/phone'
import { StagePhone } from '../../../test/stagePhone'

const phone = freshPhone()
const stage = new StagePhone(phone)
const LIN = 'user-linyuan'
const [FIRST, SECOND] = ['stage-yadan-1', 'stage-yadan-2']

// FIRST is downloaded last, and a `stage.check()` without a choice before it works on FIRST, as
// the stageId of the tracks below shows.
beforeEach(async () => {
  await stage.enter(LIN)
  await stage.download('event-yadan', SECOND)
  await stage.download('event-yadan', FIRST)
})

/**
 * A recording that belongs to no check: `startJourney` gets no `awaitsStartOf`, unlike the one in
 * `startTrack`. The 20 points make the track a used one, so a later check may not go on with it.
 */
async function recordFreely(): Promise<string> {
  phone.state.setTrackContext({ userId: LIN, eventId: 'event-yadan', stageId: FIRST })
  await phone.state.startJourney({ accessToken: stage.accessToken, title: null })
  await stage.drive(20)
  return phone.state.trackId
}

test('a stage has a track of its own, and another one after its roadbook was replaced', async () => {
  const wayThere = await recordFreely()
  await stage.check()
  const { trackId } = phone.state
  expect(trackId).not.toBe(wayThere)
  // Leaving a used track for another roadbook version takes the status 'downloaded' in
  // `beginOwnTrack`, so the run has to fall back from its passed check first. The second check is
  // by the same version and therefore keeps the track.
  stage.run.dispatch({ type: 'precheck_failed', reason: '电量 8%' })
  await stage.check()
  expect(phone.state.trackId).toBe(trackId)
  stage.run.dispatch({ type: 'precheck_failed', reason: '电量 8%' })
  const { beginOwnTrack } = await import('./selectedStage')
  // 'v2' differs from the version whose start the track waits for, which makes a new track
  // necessary although the stage is the same.
  beginOwnTrack('v2')
  expect(phone.state.trackId).not.toBe(trackId)
})

test('waypoints by a new roadbook count also where a dead battery took what the server had heard of the old one', async () => {
  const { moods, state } = devServer()
  // The check happens offline, so the track begins on the phone alone and reaches the server only
  // after `calm()`.
  moods.unreachable()
  await stage.check()
  await phone.wait(60_000)
  await stage.start()
  moods.calm()
  await stage.drive(20)
  await stage.sync()
  expect(state.tracks.get(phone.state.trackId)).toBeDefined()
  await phone.losePower()
  await phone.launch()
  await stage.enter(LIN)
  // The premise of what follows: the phone has forgotten that the server has the track.
  // `beginOwnTrack` can then tell a used track only by its points or by the version that awaits
  // its start.
  expect(phone.state.remoteTrackReady).toBe(false)
  state.events.publishRoadbook('event-yadan', FIRST)
  await stage.download('event-yadan', FIRST)
  await stage.check()
  const trackId = await stage.start()
  stage.pass(1)
  await stage.drive(30)
  await stage.sync()
  // The server refuses waypoints of another roadbook version than the track was created for, so
  // one pass here proves that the second check began a new track.
  expect(state.nodePasses.of(trackId)).toHaveLength(1)
})

/**
 * The titles of the dialogs that are waiting for an answer; an empty list means that the driver
 * was asked nothing.
 */
const questions = async () =>
  (await import('@/ui/dialogs/dialogs')).useDialogStore.getState().queue.map(({ title }) => title)

test.each([false, true])(
  'another stage is chosen after a check without a question, after a kill: %s',
  async (isKilled) => {
    await stage.check()
    await stage.drive(20)
    const { trackId } = phone.state
    if (isKilled) {
      await phone.restart()
      await stage.enter(LIN)
      // The restart ended the GPS too. Without this the five further points would not be recorded,
      // and the track would stay at 20 instead of 25.
      await phone.state.resumeCollecting()
      await stage.drive(5)
    }
    const { chooseStage } = await import('@/events/selection')
    // Not awaited yet: if a question came up, the promise would wait for its answer, and the test
    // would hang instead of showing the title.
    const chosen = chooseStage(SECOND)
    expect(await questions()).toEqual([])
    expect(await chosen).toBe(true)
    await stage.check()
    expect(phone.state.trackId).not.toBe(trackId)
    await stage.sync()
    const track = devServer().state.tracks.get(trackId)
    expect(track).toMatchObject({ stageId: FIRST, finished: false, points: { length: isKilled ? 25 : 20 } })

    // The one that is started is driven, and is finished when it makes way.
    const driven = await stage.start()
    await stage.drive(20)
    await stage.finish()
    await stage.sync()
    expect(devServer().state.tracks.get(driven)).toMatchObject({ stageId: SECOND, finished: true })
  },
)

test('who looks at another stage after the check finds the start line all the same, on a track that can be left again', async () => {
  await stage.check()
  const { chooseStage } = await import('@/events/selection')
  const { bindSelectedStage, collectUntilStart } = await import('./selectedStage')
  // Sets the track context as well as the selection, since it is the context of another stage that
  // ends the GPS.
  const choose = async (stageId: string) => {
    await chooseStage(stageId)
    phone.state.setTrackContext({ userId: LIN, eventId: 'event-yadan', stageId })
  }
  await choose(SECOND)
  expect(phone.state.sourceStatus.started).toBe(false)
  await choose(FIRST)
  bindSelectedStage()
  await stage.untilDone(collectUntilStart())
  await stage.drive(5)
  expect(phone.state.pointsReceived).toBe(5)
  // The earlier check still counts: `collectUntilStart` does nothing unless the run awaits its
  // start. The run also has to name the track that is recorded now, or its waypoints would go to
  // another one.
  expect(stage.run.execution).toMatchObject({ status: 'ready', context: { trackId: phone.state.trackId } })
  expect((await import('@/capture/recordedDrive')).isTryOut()).toBe(true)

  // The other one was never checked.
  await choose(SECOND)
  bindSelectedStage()
  // Returns before it touches the GPS, because the run isn't waiting for a start of this stage.
  await stage.untilDone(collectUntilStart())
  expect(phone.state.sourceStatus.started).toBe(false)
})

// Only a free recording leads to a question after a restart; a track that waits for a start raises
// none.
test.each([
  ['a check', true, []],
  ['a free recording', false, ['轨迹记录中断了']],
])('after a kill during %s the app asks whether to go on: %s', async (_, isCheck, asked) => {
  if (isCheck) {
    await stage.check()
    await stage.drive(20)
  } else await recordFreely()
  await phone.restart()
  await stage.enter(LIN)
  const { offerToGoOn } = await import('@/capture/recordingDialogs')
  offerToGoOn()
  expect(await questions()).toEqual(asked)
})

// A passed check outlasts a night but not a month: the limit lies somewhere between 13 and 720
// hours.
test.each([
  { when: 'the next morning', hours: 13, status: 'ready' },
  { when: 'at the next event', hours: 24 * 30, status: 'downloaded' },
])('a check without a start is $status $when', async ({ hours, status }) => {
  await stage.check()
  // The clock moves before the restart, so that the age of the check is judged when the stored run
  // comes back.
  vi.setSystemTime(Date.now() + hours * 3_600_000)
  await phone.restart()
  await stage.enter(LIN)
  expect(stage.run.execution.status).toBe(status)
})

test('who has to sign in again can start all the same, as without network', async () => {
  const { moods } = devServer()
  await stage.choose(FIRST)
  moods.refuse(401, { path: '/mobile/' })
  // With this path refused too, the app can't get itself a new sign-in behind the driver's back.
  moods.refuse(401, { path: '/auth/' })
  expect(await stage.pressCheck()).toMatchObject({ state: 'done', result: { result: 'warning' } })
  expect(stage.run.execution.status).toBe('ready')
  const trackId = await stage.start()
  await stage.drive(20)
  moods.calm()
  await stage.drive(40)
  // Of the 60 points driven, the 40 after the refusal ended wouldn't be enough: those recorded
  // while signed out have to arrive as well. The margin leaves room for points not sent yet.
  expect(devServer().state.tracks.get(trackId)?.points.length).toBeGreaterThan(50)
})

const OTHER = 'track-20260501T010000Z-abc123'

test("who leaves a phone before going on there with another one's run can still go on elsewhere", async () => {
  const { tracks } = devServer().state
  const run = { eventId: 'event-yadan', stageId: FIRST, roadbookVersionId: null, continuesTrackId: null }
  tracks.create({ ...run, id: OTHER, userId: LIN, deviceId: 'other', sourceMode: 'gps_connector_mock', title: null })
  phone.state.setContinuesTrack(OTHER)
  await stage.check()
  await stage.drive(5)
  const { trackId } = phone.state
  phone.state.startNewTrack()
  await stage.sync()
  // Leaving the track must not finish it, and it keeps its link to OTHER, so the run stays open
  // for a further phone.
  expect(tracks.get(trackId)).toMatchObject({ continuesTrackId: OTHER, finished: false, points: { length: 5 } })
})

test('a stage that another phone takes over between check and start has to be checked again, on another track', async () => {
  const { watchTrackEnds } = await import('@/execution/finish/OrganizerEndWatcher')
  const stop = watchTrackEnds()
  await stage.check()
  await stage.drive(10)
  const { trackId } = phone.state
  const { tracks } = devServer().state
  const track = tracks.get(trackId)
  if (track) tracks.continueElsewhere(track, Date.now())
  // The takeover happens on the server alone; the phone hears of it while it goes on driving.
  await stage.drive(10)
  expect(await questions()).toEqual(['已换到另一台设备'])
  expect(stage.run.execution.status).toBe('downloaded')
  expect(stage.workbench.getState().ownDrives).toEqual({ [FIRST]: 'started' })
  expect(phone.state.sourceStatus.started).toBe(false)

  await stage.check()
  await stage.start()
  await stage.drive(10)
  expect(stage.run.execution).toMatchObject({ status: 'running', context: { trackId: phone.state.trackId } })
  // The mark of the handover belongs to the run that was taken away and must not stick to the new
  // one.
  expect(stage.run.execution.isHandedOver).toBeUndefined()
  stop()
})

test('the server takes a stage for running from its check to its last point; the phone knows better', async () => {
  // Loads the tasks anew and gives the progress of FIRST as the app shows it, whichever stage is
  // selected.
  const heard = async () => {
    await stage.untilDone(stage.workbench.getState().loadStageTasks(stage.accessToken, 'event-yadan'))
    const task = stage.workbench.getState().stageTasksByEvent['event-yadan']?.find((one) => one.stage.id === FIRST)
    return task?.myProgress
  }
  // Binds the stage as the start page does. `bindSelectedStage` calls `noteFinishedRun` before the
  // next run takes the place of a finished one.
  const choose = async (stageId: string) => {
    await (await import('@/events/selection')).chooseStage(stageId)
    phone.state.setTrackContext({ userId: LIN, eventId: 'event-yadan', stageId })
    ;(await import('./selectedStage')).bindSelectedStage()
  }
  await stage.check()
  expect(await heard()).toMatchObject({ trackStatus: 'none' })
  await choose(SECOND)
  await phone.restart()
  await stage.enter(LIN)
  expect(await heard()).toMatchObject({ trackStatus: 'none' })

  await choose(FIRST)
  await stage.check()
  await stage.start()
  expect(await heard()).toMatchObject({ trackStatus: 'running' })
  await stage.drive(20)
  const { moods } = devServer()
  // The phone has finished, but the server can't be told: the stage counts as completed, without a
  // time from the server.
  moods.refuse(503, { path: '/finish' })
  await stage.finish()
  await choose(SECOND)
  await stage.check()
  expect(await heard()).toMatchObject({ trackStatus: 'completed', completedAt: null })
  moods.calm()
  await stage.sync()
  expect(await heard()).toMatchObject({ trackStatus: 'completed', completedAt: expect.any(String) })

  // Its time is no longer the user's once they drive it anew.
  await choose(FIRST)
  moods.unreachable()
  await stage.check()
  await stage.start()
  await stage.drive(5)
  await stage.finish()
  expect(await heard()).toMatchObject({ completedAt: null, completedElapsedS: null })

  // The server tells of the earlier end for as long as it lacks the new drive, and then of one without an end.
  await choose(SECOND)
  await stage.check()
  moods.calm()
  // Reading works while nothing can be uploaded, so the answer still holds the end of the first
  // drive.
  moods.refuse(503, { method: 'POST' })
  await heard()
  moods.calm()
  moods.refuse(503, { path: '/finish' })
  await stage.sync()
  expect(await heard()).toMatchObject({ trackStatus: 'completed', completedAt: null })

  // An end that the server doesn't take leaves the stage open, and the driver has to see it.
  moods.calm()
  // Unlike the 503 before, 410 is a final refusal, so the end isn't merely late.
  moods.refuse(410, { path: '/finish' })
  await choose(SECOND)
  await stage.check()
  await stage.sync()
  expect(await heard()).toMatchObject({ trackStatus: 'running' })
})

test('a check without network is no drive either, once the network is back before the start', async () => {
  const { moods } = devServer()
  moods.unreachable()
  // As the page does: nobody knows yet whether another phone drives the stage.
  await stage.untilDone((await import('@/execution/handover/otherRun')).settleOtherRun())
  await stage.check()
  await stage.drive(20)
  // Only `startRun` notes a drive; a check leaves none behind.
  expect(stage.workbench.getState().ownDrives).toEqual({})
  moods.calm()
  await stage.drive(60)
  // Makes sure that the server has the track, or 'none' below would prove nothing.
  expect(devServer().state.tracks.get(phone.state.trackId)?.points.length).toBeGreaterThan(0)
  await stage.untilDone(stage.workbench.getState().loadStageTasks(stage.accessToken, 'event-yadan'))
  const tasks = stage.workbench.getState().stageTasksByEvent['event-yadan']
  expect(tasks?.find((task) => task.stage.id === FIRST)?.myProgress.trackStatus).toBe('none')
})

test.each([
  ['a check', () => stage.check()],
  ['a free recording that ends there', async () => void (await recordFreely())],
])('a dead battery ends %s: the app follows the phone when the network sets that right', async (_, record) => {
  await record()
  await stage.drive(60)
  // The phone comes back with its clock five days slow.
  await phone.losePower(-5 * 24 * 3_600_000)
  await phone.wait(12 * 3_600_000)
  await phone.launch()
  await stage.enter(LIN)
  const { offerToGoOn } = await import('@/capture/recordingDialogs')
  offerToGoOn()
  // Only the free recording brings up the dialog; declining ends it.
  if (stage.dialogs.length > 0) await stage.press('不用了')
  phone.setClockTo(0)
  const { now } = await import('@/platform/clock')
  expect(now()).toBe(phone.rightNow)
})

test('a recording that another event ends holds the time no longer', async () => {
  phone.setClockTo(-3_600_000)
  await phone.restart()
  await stage.enter(LIN)
  await phone.state.start()
  // An outside receiver: no satellites are heard by the phone itself.
  await phone.wait(20_000, () => phone.fix())
  // Another event in the context stops the recording, and with it the hold on the time.
  phone.state.setTrackContext({ userId: LIN, eventId: 'event-dunes' })
  expect(phone.state.sourceStatus.started).toBe(false)
  phone.setClockTo(0)
  const { now } = await import('@/platform/clock')
  expect(now()).toBe(phone.rightNow)
})

test('where each answer takes six seconds, the server follows the car all the same', async () => {
  const { fetch } = phone
  phone.fetch = async (address, request) => {
    await new Promise((resolve, reject) => {
      setTimeout(resolve, 6000)
      // A request that the app gives up has to end at once, not after its six seconds.
      request?.signal?.addEventListener('abort', reject)
    })
    return fetch(address, request)
  }
  await stage.check()
  const trackId = await stage.start()
  await stage.drive(90)
  expect(devServer().state.tracks.get(trackId)?.points.length).toBeGreaterThan(30)
})

test('a stage that is driven keeps its roadbook, also when the app was killed and the GPS isn’t back yet', async () => {
  await stage.check()
  await stage.start()
  await stage.drive(20)
  const version = () => stage.workbench.getState().stageRoadbookCache[FIRST]?.currentVersion.versionNo
  const begunWith = version()
  devServer().state.events.publishRoadbook('event-yadan', FIRST)
  await phone.restart()
  await stage.enter(LIN)
  // The new version is on the server by now, but the download is refused with the message that the
  // stage is under way.
  await expect(stage.download('event-yadan', FIRST)).rejects.toThrow('赛段进行中')
  expect(version()).toBe(begunWith)
})
