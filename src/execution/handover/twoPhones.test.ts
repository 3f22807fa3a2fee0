/*
 * Plays two phones of one signed-in driver, a and b, against one dev server, and checks that a
 * stage ends up with the right runs however the phones come and go. Before each test both have
 * downloaded two stages and chosen the first. The tests then check, start and drive on either
 * phone while they cut the network, kill an app or make the server refuse or delay requests. What
 * counts at the end is read from both sides: the tracks that the server holds, and the status,
 * recording and dialogs of each phone.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { devServer } from '../../../test/devServer'
import { type OneOfTwo, twoPhones } from '../../../test/twoPhones'

// One driver, one stage, two phones.

const [a, b] = twoPhones()
const LIN = 'user-linyuan'
const [EVENT, FIRST, SECOND] = ['event-yadan', 'stage-yadan-1', 'stage-yadan-2']
/**
 * The assertions read state directly, as the server's own record. A refusal or delay set through
 * moods lasts until the function that it gives back is called, so a test decides when the server
 * behaves again.
 */
const { state, moods } = devServer()

async function enter({ stage }: OneOfTwo) {
  await stage.enter(LIN)
  stage.app.watchTrackEnds()
}

/**
 * What a driver does after a kill: the launched app has to be entered again, which also starts the
 * watch for tracks that end elsewhere.
 */
async function switchOn(phone: OneOfTwo) {
  await phone.launch()
  await enter(phone)
}

// Both stages are downloaded on both phones, so that a test can leave the first one for the
// second. The first is chosen last, and is the one that every test begins with.
beforeEach(async () => {
  for (const phone of [a, b]) {
    await phone.hold(async () => {
      await enter(phone)
      await phone.stage.download(EVENT, SECOND)
      await phone.stage.download(EVENT, FIRST)
      await phone.stage.choose(FIRST)
    })
  }
})

const check = (phone: OneOfTwo) => phone.hold(() => phone.stage.pressCheck())
const start = (phone: OneOfTwo) => phone.hold(() => phone.stage.start())
const drive = (phone: OneOfTwo, seconds: number) => phone.hold(() => phone.stage.drive(seconds))

/**
 * With network, these 20 seconds are enough for the server to know of the run: a check on the
 * other phone is then offered it. Without network the run stays unknown there.
 */
async function begin(phone: OneOfTwo) {
  await check(phone)
  await start(phone)
  await drive(phone, 20)
}

/** The driver presses "接着跑" on the page before the start. */
function goOnHere(phone: OneOfTwo) {
  // Fails here when no run was offered, instead of accepting nothing. The state is merged, so the
  // candidate stays for the second check, which is the one that takes over.
  expect(answer(phone)).toBe('offered')
  phone.stage.app.useOtherRun.setState({ answer: 'accepted' })
  return check(phone)
}

/** The driver presses "开始赛事" for the stage as the server tells of it. */
function open(phone: OneOfTwo) {
  // Resolves to the version number of the roadbook that the phone will drive by. The tasks are
  // loaded first, since the version is chosen by what the server tells of the stage now.
  const { stage } = phone
  const { loadStageTasks } = stage.workbench.getState()
  return phone.hold(async () => {
    await stage.untilDone(loadStageTasks(stage.accessToken, EVENT))
    const task = stage.workbench.getState().stageTasksByEvent[EVENT]?.find((one) => one.stage.id === FIRST)
    if (!task) throw new Error('The stage is gone')
    await stage.untilDone(stage.app.ensureRoadbook(task, { isStart: true }))
    await stage.choose(FIRST)
    stage.app.bindSelectedStage()
    return stage.workbench.getState().stageRoadbookCache[FIRST]?.currentVersion.versionNo
  })
}

/** And in the roadbook. */
const goOnOnTheWay = (phone: OneOfTwo) => phone.hold(() => phone.stage.untilDone(phone.stage.app.goOnWithOtherRun()))

const answer = (phone: OneOfTwo) => phone.stage.app.useOtherRun.getState().answer
/**
 * In this order: the status of the run, whether positions are being recorded, and the dialogs that
 * the driver was shown.
 */
const seen = ({ stage, state: { sourceStatus } }: OneOfTwo) => [
  stage.run.execution.status,
  sourceStatus.started,
  stage.dialogs,
]
const ON_ITS_WAY = ['running', true, []]
/**
 * A track that was handed over is not finished, but no longer counts as open. Points that were
 * sent without a stage have no stageId and never show up here.
 */
const openRuns = () =>
  state.tracks.list().filter((track) => track.stageId === FIRST && !track.finished && !track.handedOver)

test('after a correction the other phone goes on by the roadbook that waypoints were passed by', async () => {
  await begin(a)
  const first = a.state.trackId
  // This waypoint decides the version: it reaches the server before the correction, so the other
  // phone gets version 1. The next test passes none and gets version 2.
  a.hold(() => a.stage.pass(1))
  await a.hold(() => a.stage.sync())
  state.events.publishRoadbook(EVENT, FIRST)
  expect(await open(b)).toBe(1)
  await check(b)
  await goOnHere(b)
  await start(b)
  await drive(b, 20)
  // One run only: the first track was handed over, and the new one names it as the one that it
  // continues.
  expect(openRuns()).toMatchObject([{ deviceId: b.state.deviceId, continuesTrackId: first }])
})

test('after a correction the other phone can start anew, and the server hears of that with the start', async () => {
  await begin(a)
  const first = a.state.trackId
  state.events.publishRoadbook(EVENT, FIRST)
  expect(await open(b)).toBe(2)
  await check(b)
  expect(answer(b)).toBe('offered')
  // This sets the other run apart and answers the question. The check after it has to pass without
  // issues.
  b.hold(() => b.stage.app.beginApart())
  const { result, report } = await check(b)
  expect([result?.issues, report?.networkReachable]).toEqual([[], true])
  await drive(b, 60)
  // The choice outlasts a kill.
  await b.kill()
  await b.hold(() => switchOn(b))
  await b.hold(() => b.stage.untilDone(b.stage.app.collectUntilStart()))
  await drive(b, 60)
  // The second phone has been collecting for two minutes by now, but the server may not count that
  // as a run of the stage before the start.
  expect(openRuns()).toMatchObject([{ id: first }])
  await start(b)
  await drive(b, 60)
  expect(seen(b)).toEqual(ON_ITS_WAY)
  expect(openRuns()).toMatchObject([{ id: first }, { id: b.state.trackId, continuesTrackId: null }])
  // A fix comes each second, so the 60 seconds since the start can't give more than 100 points:
  // those collected before it have to be in the track too.
  expect(state.tracks.get(b.state.trackId)?.points.length).toBeGreaterThan(100)
  await drive(a, 20)
  expect(seen(a)).toEqual(ON_ITS_WAY)
})

test('who begins anew beside another phone is on the organiser’s map, also when that one ends before the start here', async () => {
  await begin(a)
  state.events.publishRoadbook(EVENT, FIRST)
  await open(b)
  // As long as the page is kept open, the check stays ready even when the stage ends elsewhere.
  // The test must close it itself.
  const closePage = b.stage.app.keepCheck()
  await check(b)
  b.hold(() => b.stage.app.beginApart())
  await check(b)
  await a.hold(() => a.stage.finish())
  await drive(b, 60)
  // The other run ended between the check and the start here. The answer moves from apart to
  // finished, and the start must open a run all the same.
  expect([answer(b), openRuns()]).toEqual(['finished', []])
  await start(b)
  await drive(b, 60)
  closePage()
  expect(openRuns()).toMatchObject([{ id: b.state.trackId }])
})

test('a spare phone that was checked before the first drive can drive the second one, as any other', async () => {
  // The check is made before the server knows of any drive, and the phone hears of the whole first
  // drive only afterwards. That old check must not make the new one fail.
  b.network = 'gone'
  await check(b)
  await drive(b, 20)
  await begin(a)
  await a.hold(() => a.stage.finish())
  b.network = 'there'
  await open(b)
  const { result } = await check(b)
  expect(result?.issues).toEqual([])
  await start(b)
  await drive(b, 60)
  expect(openRuns()).toMatchObject([{ id: b.state.trackId }])
})

test('a phone that has failed its own check keeps the roadbook by which the other one has passed waypoints', async () => {
  await check(b)
  await drive(b, 5)
  // The phone fails its own check, so its track was begun for the stage but not driven. The other
  // phone then continues it and passes a waypoint by version 1.
  b.hold(() => b.stage.run.dispatch({ type: 'precheck_failed', reason: '电量 8%' }))
  await drive(b, 5)
  await b.kill()
  await check(a)
  await goOnHere(a)
  await start(a)
  await drive(a, 20)
  a.hold(() => a.stage.pass(1))
  await a.hold(() => a.stage.sync())
  await a.kill()
  state.events.publishRoadbook(EVENT, FIRST)
  await b.hold(() => switchOn(b))
  expect(await open(b)).toBe(1)
})

test('a takeover that was given up before the server heard of it stops nobody', async () => {
  await begin(a)
  await check(b)
  b.network = 'gone'
  // Accepted without network, so the server never hears of the takeover. The first phone must
  // therefore keep running when the network is back.
  await goOnHere(b)
  await drive(b, 5)
  b.network = 'there'
  // Also while that phone only lies there.
  await drive(b, 60)
  await drive(a, 20)
  expect(seen(a)).toEqual(ON_ITS_WAY)
  await b.hold(() => b.stage.choose(SECOND))
  await b.hold(() => b.stage.sync())
  await drive(a, 20)
  expect(seen(a)).toEqual(ON_ITS_WAY)
  // The track of the second phone ends without a stage and with all its points: 5 seconds offline
  // and 60 after, at one fix a second, make 65.
  expect(state.tracks.list()).toMatchObject([
    { id: a.state.trackId, handedOver: false },
    { stageId: null, finished: true, points: { length: 65 } },
  ])
})

/** It was checked and put away; the other one has taken over, and drives. Then it is started without network. */
async function startSpare({ isOtherAlive }: { isOtherAlive: boolean }) {
  // The server has the check of b handed over to a, but b was killed before that and has no
  // network after it. It starts in good faith, on a track that is no longer its own.
  await check(b)
  await drive(b, 10)
  await b.kill()
  await check(a)
  await goOnHere(a)
  await start(a)
  await drive(a, 60)
  if (!isOtherAlive) await a.kill()
  b.network = 'gone'
  await b.hold(() => switchOn(b))
  await start(b)
  await drive(b, 60)
}

test('a spare phone that starts while the other one drives ends as soon as it hears of that', async () => {
  await startSpare({ isOtherAlive: true })
  b.network = 'there'
  // Both phones get their fixes within the same minute, so the first one is heard of while the
  // spare phone learns that it has been replaced.
  await a.wait(60_000, () => {
    for (const phone of [a, b]) phone.hold(() => phone.fix())
  })
  expect([seen(a), seen(b)]).toEqual([ON_ITS_WAY, ['completed', false, ['已换到另一台设备']]])
})

test('a run that the spare phone had handed over before its start goes on there, once the other one is silent', async () => {
  await startSpare({ isOtherAlive: false })
  b.hold(() => b.stage.pass(1))
  b.network = 'there'
  await b.hold(() => b.stage.sync())
  // Which doesn't say that no run is open.
  const allowed = moods.refuse(403, { path: '/handover' })
  await drive(b, 30)
  allowed()
  await drive(b, 30)
  // A refusal tells nothing about the other run, so the answer is unknown rather than settled, and
  // the driver isn't disturbed.
  expect([seen(b), answer(b)]).toEqual([ON_ITS_WAY, 'unknown'])
  // The offer comes only after the first phone has been silent for long enough; half a minute
  // after the refusal ended it was still unknown.
  await drive(b, 150)
  expect([seen(b), answer(b)]).toEqual([ON_ITS_WAY, 'offered'])
  expect(await goOnOnTheWay(b)).toBe(true)
  await drive(b, 30)
  await b.hold(() => b.stage.sync())
  expect(seen(b)).toEqual(ON_ITS_WAY)
  // Since its start this phone has driven 60 + 30 + 30 + 150 + 30 = 300 seconds, all of which must
  // be in the one open run.
  const [run, ...others] = openRuns()
  expect([run?.id, others]).toEqual([b.state.trackId, []])
  // On a busy machine with some from before the start, which the kill kept from being sent.
  expect(run?.points.length).toBeGreaterThanOrEqual(300)
  // The waypoint was passed before the takeover, on the earlier track, and must be found exactly
  // once under the track that the run has now.
  expect(state.nodePasses.of(b.state.trackId)).toHaveLength(1)
})

test('a stage that the organiser takes off the list goes on with the other phone when the first one dies', async () => {
  const load = () =>
    b.hold(() => b.stage.untilDone(b.stage.workbench.getState().loadStageTasks(b.stage.accessToken, EVENT)))
  // The stage has to be in the list of b before it is withdrawn. It may stay there only because a
  // run of it is still open.
  await begin(a)
  await load()
  state.events.changeStage(FIRST, { isWithdrawn: true })
  await load()
  await a.kill()
  await check(b)
  await goOnHere(b)
  await start(b)
  await drive(b, 30)
  await load()
  expect(seen(b)).toEqual(ON_ITS_WAY)
  expect(b.stage.workbench.getState().stageTasksByEvent[EVENT]?.some(({ stage }) => stage.id === FIRST)).toBe(true)
})

// Each case ends the run of the first phone in another way. Its dialog must give the matching
// reason, and isOpen says whether that phone still lists the stage right afterwards. Once the next
// stage has begun, neither phone may list it.
test.each([
  {
    how: 'the organiser has ended it',
    end: async () => {
      for (const track of state.tracks.list()) track.endedByOrganizer = true
    },
    told: '组织方已结束本赛段',
    isOpen: false,
  },
  {
    how: 'the other phone has gone on with it',
    end: async () => {
      await check(b)
      await goOnHere(b)
      await start(b)
      await b.hold(() => b.stage.finish())
    },
    told: '已换到另一台设备',
    isOpen: true,
  },
])('a withdrawn stage makes way for the next one on both phones once $how', async ({ end, told, isOpen }) => {
  const isListedOn = async ({ hold, stage }: OneOfTwo) => {
    await hold(() => stage.untilDone(stage.workbench.getState().loadStageTasks(stage.accessToken, EVENT)))
    return stage.workbench.getState().stageTasksByEvent[EVENT]?.some((task) => task.stage.id === FIRST)
  }
  await begin(a)
  for (const phone of [a, b]) expect(await isListedOn(phone)).toBe(true)
  state.events.changeStage(FIRST, { isWithdrawn: true })
  // Withdrawn, but still being driven: neither phone may drop the stage yet.
  for (const phone of [a, b]) expect(await isListedOn(phone)).toBe(true)
  await end()
  await drive(a, 10)
  expect(a.stage.dialogs).toEqual([told])
  await a.hold(() => a.stage.press())
  expect(await isListedOn(a)).toBe(isOpen)
  await a.hold(() => a.stage.choose(SECOND))
  await begin(a)
  for (const phone of [a, b]) expect(await isListedOn(phone)).toBe(false)
})

test.each(['at once', 'after a kill'])('a run that is taken over on the way ends %s', async (when) => {
  await begin(a)
  if (when === 'after a kill') {
    await a.kill()
    await a.hold(() => switchOn(a))
    await a.hold(() => a.stage.resume())
  }
  await check(b)
  // The second phone only accepts and checks here, it doesn't start. That alone must end the run
  // on the first one, also when that was resumed after a kill.
  await goOnHere(b)
  await drive(a, 10)
  expect(seen(a)).toEqual(['completed', false, ['已换到另一台设备']])
})

test('an ended session says nothing of another run', async () => {
  await begin(a)
  // The refusal covers the check only, so b starts without having been told of the other run. It
  // hears of it while driving, and until the driver answers, the server must have one open run,
  // not two.
  const renewed = moods.refuse(401, { path: '/handover' })
  await check(b)
  renewed()
  await start(b)
  await drive(b, 60)
  expect(openRuns()).toHaveLength(1)
  expect([seen(b), answer(b)]).toEqual([ON_ITS_WAY, 'offered'])
})

test('a check without network that was left for another stage begins none on the server', async () => {
  for (const phone of [a, b]) {
    const { stage } = phone
    await phone.hold(() => stage.untilDone(stage.workbench.getState().loadStageTasks(stage.accessToken, EVENT)))
  }
  await begin(a)
  b.network = 'gone'
  await check(b)
  await drive(b, 5)
  // Leaving for another stage drops the check before the server has heard of it. Its points go out
  // later, without the stage.
  await b.hold(() => b.stage.choose(SECOND))
  b.network = 'there'
  await b.hold(() => b.stage.sync())
  expect(openRuns()).toHaveLength(1)
  // Nor does it look like a drive of the stage among the driver's tracks.
  expect(state.tracks.list().map(({ title }) => title)).toEqual(['魔鬼城环线', '旅程 2'])
})

test('a spare phone that was checked and never used leaves a finished stage finished, and its points go out without one', async () => {
  b.network = 'gone'
  const closePage = b.stage.app.keepCheck()
  await check(b)
  await drive(b, 20)
  await begin(a)
  await a.hold(() => a.stage.finish())
  b.network = 'there'
  await drive(b, 60)
  // Whoever looks at it may be about to drive the stage once more.
  expect(seen(b)).toEqual(['ready', true, []])
  expect(state.tracks.list()).toMatchObject([{ stageId: FIRST, finished: true }])
  closePage()
  await drive(b, 60)
  await b.hold(() => b.stage.sync())
  expect(seen(b)).toEqual(['downloaded', false, []])
  const [, way] = state.tracks.list()
  expect(way).toMatchObject({ stageId: null, finished: true })
  // 20 seconds without network and 60 with the page open give the 80 points. Nothing is recorded
  // after the page is closed.
  expect(way?.points.length).toBeGreaterThanOrEqual(80)
})

test('a spare phone that has started by itself can end without a drive of its own', async () => {
  b.network = 'gone'
  await begin(b)
  b.hold(() => b.stage.pass(1))
  await begin(a)
  await a.hold(() => a.stage.finish())
  b.network = 'there'
  await drive(b, 60)
  // The phone knows that the stage has ended elsewhere and still goes on recording: the run is
  // taken back only when the driver says so.
  expect([seen(b), b.hold(b.stage.app.isEndedElsewhere)]).toEqual([ON_ITS_WAY, true])
  await b.hold(() => b.stage.untilDone(b.stage.app.takeBackRun()))
  await b.hold(() => b.stage.sync())
  expect(seen(b)).toEqual(['downloaded', false, []])
  const [, taken] = state.tracks.list()
  expect(state.tracks.list()).toMatchObject([
    { stageId: FIRST, finished: true, deviceId: a.state.deviceId },
    { stageId: null, finished: true, deviceId: b.state.deviceId },
  ])
  expect(taken?.points.length).toBeGreaterThanOrEqual(80)
  // The waypoint isn't lost with the run. It stays with the track that now has no stage.
  expect(state.nodePasses.of(taken?.id ?? '')).toMatchObject([{ seq_no: 1 }])
  // The next drive is one of its own.
  await begin(b)
  expect(openRuns()).toMatchObject([{ deviceId: b.state.deviceId }])
})

/** The app is killed between any two of the steps by which the files are written. */
test.each([2, 12, 24, 250])(
  'a run that is being left out is no drive of the stage when the app is killed %i turns later',
  async (turns) => {
    b.network = 'gone'
    await begin(b)
    await begin(a)
    await a.hold(() => a.stage.finish())
    b.network = 'there'
    await drive(b, 30)
    // Not awaited, so that the kill falls into the middle of it. The number of turns moves the
    // kill from the first steps to well behind them, and the outcome has to be the same for each.
    void b.hold(() => b.stage.app.takeBackRun())
    for (let turn = 0; turn < turns; turn += 1) await new Promise(setImmediate)
    await b.kill()
    await b.hold(() => switchOn(b))
    await b.hold(() => b.stage.resume())
    await drive(b, 30)
    await b.hold(() => b.stage.sync())
    // Whatever was written before the kill, only the run of the first phone may belong to the
    // stage.
    expect(state.tracks.list().filter(({ stageId }) => stageId === FIRST)).toMatchObject([
      { deviceId: a.state.deviceId, finished: true },
    ])
  },
)

test('a run that is left out is no part of the next one when the app is killed while it is being sent', async () => {
  await begin(b)
  const first = b.state.trackId
  a.network = 'gone'
  await begin(a)
  a.network = 'there'
  await drive(a, 20)
  a.hold(() => a.stage.app.beginApart())
  await a.hold(() => a.stage.finish())
  b.network = 'gone'
  // These 60 seconds stay unsent, so there is something to send when the run is taken back.
  await drive(b, 60)
  b.network = 'there'
  await b.hold(() => b.stage.untilDone(b.stage.workbench.getState().loadStageTasks(b.stage.accessToken, EVENT)))
  expect(b.hold(b.stage.app.isEndedElsewhere)).toBe(true)
  // The requests hang until letGo. The loops below wait until the run has left its running state
  // and the sending has had time to begin. The kill is begun before the answers are let through.
  const { letGo } = moods.hold({ path: '/tracks', times: 20 })
  void b.hold(() => b.stage.app.takeBackRun())
  while (b.stage.run.execution.status === 'running') await new Promise(setImmediate)
  for (let turn = 0; turn < 500; turn += 1) await new Promise(setImmediate)
  const killed = b.kill()
  letGo()
  await killed
  b.network = 'gone'
  await b.hold(() => switchOn(b))
  await begin(b)
  b.network = 'there'
  await b.hold(() => b.stage.finish())
  await b.hold(() => b.stage.sync())
  // The finish of the second run must not reach back to the track that was left out. The two
  // finished ones are the run of a and the second run of b.
  expect(state.tracks.get(first)?.finished).toBe(false)
  expect(state.tracks.list().filter(({ finished }) => finished)).toHaveLength(2)
})

test('who drives a stage again by the same phone is not taken for two, whatever the server tells of the first end', async () => {
  await begin(b)
  await b.hold(() => b.stage.finish({ early: true, reason: '车坏了' }))
  // Makes the server tell of the first end as badly as it can: no time of completion, and a rerun
  // that counts only from ten minutes ahead. The new run would look older than that, and must
  // still not be taken for one that ended elsewhere.
  const again = { completed_at: null, rerun_from: new Date(Date.now() + 600_000).toISOString() }
  const { fetch } = b
  b.fetch = async (...request) => {
    const answer = await fetch(...request)
    if (!String(request[0]).endsWith('/stage-tasks')) return answer
    const { tasks, ...others } = await answer.json()
    // Only a stage that may be driven again is changed; the other tasks pass through as they came.
    for (const { my_progress: progress } of tasks) if (progress.rerun_from) Object.assign(progress, again)
    return Response.json({ ...others, tasks })
  }
  await drive(b, 60)
  await open(b)
  b.network = 'gone'
  await begin(b)
  b.network = 'there'
  await drive(b, 60)
  expect([seen(b), answer(b), b.hold(b.stage.app.isEndedElsewhere)]).toEqual([ON_ITS_WAY, 'settled', false])
  expect(openRuns()).toMatchObject([{ id: b.state.trackId }])
})

test('a check that has not passed asks for the other run also after a kill', async () => {
  await begin(a)
  b.network = 'gone'
  await check(b)
  await b.hold(() => {
    b.stage.run.dispatch({ type: 'precheck_failed', reason: '电量 8%' })
    return b.settle()
  })
  await b.kill()
  b.network = 'there'
  await b.hold(async () => {
    await switchOn(b)
    await b.state.resumeCollecting()
  })
  await drive(b, 60)
  // After the kill the phone collects again for a check that had failed. It must not open a second
  // run beside the one of the first phone.
  expect(openRuns()).toHaveLength(1)
})

/** What the server has of a run, with what the phone before had. */
function wholeRun(trackId: string | null): { points: number; waypoints: number } {
  // Follows the chain of continued tracks back to its first one. A null or unknown id counts as
  // nothing, which ends the recursion. A track of 60 points that continues one of 300 gives 360.
  const track = state.tracks.get(trackId ?? '')
  if (!track) return { points: 0, waypoints: 0 }
  const before = wholeRun(track.continuesTrackId)
  const waypoints = state.nodePasses.of(track.id).length
  return { points: before.points + track.points.length, waypoints: before.waypoints + waypoints }
}

test.each([
  ['sees the sky as well', true],
  ['lies in a bag', false],
])(
  'two phones that have network again at the same moment become one whole run, and the other one %s',
  async (_, sees) => {
    for (const phone of [a, b]) {
      phone.network = 'gone'
      await check(phone)
      await start(phone)
    }
    // The time passes once for both phones. The one in the bag is running too, but gets no fixes.
    const driveOn = (seconds: number) =>
      a.wait(seconds * 1000, () => {
        for (const phone of sees ? [a, b] : [a]) phone.hold(() => phone.fix())
      })
    await driveOn(300)
    for (const seqNo of [1, 2, 3]) a.hold(() => a.stage.pass(seqNo))
    // Both requests are held until both have arrived, so neither answer can tell of the other run
    // in time. That is how two open runs come about.
    const { arrived, letGo } = moods.hold({ path: '/handover', times: 2 })
    a.network = 'there'
    b.network = 'there'
    const passes = [a, b].map((phone) => phone.hold(() => phone.state.flushQueue()))
    await arrived
    letGo()
    await Promise.all(passes)
    await a.hold(() => a.stage.sync())
    expect(openRuns()).toHaveLength(2)
    await driveOn(30)
    expect(answer(a)).toBe('offered')
    expect(await goOnOnTheWay(a)).toBe(true)
    await driveOn(60)
    expect(seen(a)).toEqual(ON_ITS_WAY)
    expect(b.state.sourceStatus.started).toBe(false)
    a.hold(() => a.stage.pass(4))
    await a.hold(() => a.stage.finish())
    await a.hold(() => a.stage.sync())
    const { points, waypoints } = wholeRun(a.stage.run.execution.context?.trackId ?? null)
    // Three waypoints from before the takeover and one after it, none lost and none counted twice.
    expect(waypoints).toBe(4)
    // The first phone alone had fixes for 300 + 30 + 60 = 390 seconds, so at most a handful may be
    // lost.
    expect(points).toBeGreaterThan(380)
    expect(openRuns()).toEqual([])
  },
)

test('a phone that goes on with the other run has sent what waits within a quarter of a minute', async () => {
  await begin(a)
  b.network = 'gone'
  await begin(b)
  await drive(b, 70)
  b.network = 'there'
  await drive(b, 20)
  expect(await goOnOnTheWay(b)).toBe(true)
  // About 90 seconds of points may be waiting when the run is taken over. One second more than the
  // quarter of a minute is allowed for them.
  await drive(b, 16)
  expect(b.state.pointsQueued).toBeLessThan(10)
})

test('a run that went on with the other phone’s is one run also when the battery dies after its finish', async () => {
  await begin(a)
  b.network = 'gone'
  await begin(b)
  await drive(b, 60)
  b.network = 'there'
  await drive(b, 40)
  expect(await goOnOnTheWay(b)).toBe(true)
  await drive(b, 60)
  await b.hold(() => b.stage.finish())
  await drive(b, 20)
  await b.hold(() => b.losePower())
  await b.hold(() => switchOn(b))
  // Sending is repeated, so that whatever was left over from the power loss has its chance to open
  // or end a run wrongly.
  for (let pass = 0; pass < 3; pass += 1) {
    await b.hold(() => b.stage.sync())
    await drive(b, 30)
  }
  expect(state.tracks.list().filter(({ stageId, handedOver }) => stageId && !handedOver)).toMatchObject([
    { continuesTrackId: a.state.trackId, finished: true },
  ])
})

test('who has gone on with the other phone’s run isn’t asked about a check that was left there before it', async () => {
  await check(b)
  await drive(b, 5)
  await b.hold(() => b.stage.choose(SECOND))
  await drive(b, 5)
  await b.hold(() => b.stage.choose(FIRST))
  await check(b)
  // The check that was left and the one made on coming back are both open on the server. Going on
  // with one must not bring up the other as a new question.
  expect(openRuns()).toHaveLength(2)
  a.network = 'gone'
  await begin(a)
  a.network = 'there'
  await drive(a, 40)
  expect(await goOnOnTheWay(a)).toBe(true)
  const { trackId } = a.state
  await drive(a, 60)
  expect([answer(a), a.state.trackId]).toEqual(['settled', trackId])
})

test('what explains a gap reaches the organiser also when the run goes on under another track', async () => {
  await begin(a)
  await a.kill()
  b.network = 'gone'
  await begin(b)
  await b.kill()
  await b.wait(120_000)
  await b.hold(async () => {
    await switchOn(b)
    await b.stage.resume()
  })
  await drive(b, 60)
  b.network = 'there'
  await drive(b, 20)
  expect(await goOnOnTheWay(b)).toBe(true)
  await drive(b, 60)
  // Read after the takeover: the event has to be found under the track that the run has now, not
  // under the one that it was resumed on.
  const { deviceId, trackId } = b.state
  const { flushDeviceEvents } = await import('@/capture/deviceEvents')
  await b.hold(() => b.stage.untilDone(flushDeviceEvents({ accessToken: b.stage.accessToken, deviceId })))
  expect(state.tracks.get(trackId)?.deviceEvents.map((event) => event.event_type)).toContain('cold_start_resume')
})

test('a driver who leaves the question open for ten minutes pays for no points twice', async () => {
  for (const phone of [a, b]) {
    phone.network = 'gone'
    await check(phone)
    await start(phone)
  }
  const driveOn = (seconds: number) => a.wait(seconds * 1000, () => void a.hold(() => a.fix()))
  await driveOn(300)
  const { arrived, letGo } = moods.hold({ path: '/handover', times: 2 })
  for (const phone of [a, b]) phone.network = 'there'
  const passes = [a, b].map((phone) => phone.hold(() => phone.state.flushQueue()))
  await arrived
  letGo()
  await Promise.all(passes)
  await driveOn(30)
  expect(answer(a)).toBe('offered')
  // The spy lets the requests through and only records them. It is set after the offer, so what
  // was sent before the question doesn't count.
  const sent = vi.spyOn(a, 'fetch')
  await driveOn(600)
  const bytes = sent.mock.calls.reduce((sum, [, request]) => sum + String(request?.body ?? '').length, 0)
  // Over 600 seconds this leaves about 166 characters a second. Waiting points that went out again
  // with every try would add up here.
  expect(bytes).toBeLessThan(100_000)
})
