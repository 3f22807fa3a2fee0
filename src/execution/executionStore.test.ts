/*
 * Takes the execution store through whole stages on a simulated phone and compares what the phone
 * believes with what a development server has stored. enter() runs before each test: it loads the
 * store, signs a driver in and restores track and run. start(), drive() and pass() then move the
 * run along, and finish() and sync() bring it to the server. Many tests disturb this path with a
 * kill, a lost network, a refusal or another user; after a restart enter() has to run again before
 * the store is used.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import { itemIdOf } from '../../dev-server/events/roadbookRecord'
import type { Roadbook } from '../../dev-server/events/roadbooks'
import { devServer, takeMistakes } from '../../test/devServer'
import { freshPhone } from '../../test/phone'
import { deleteFile, listFiles, readTextNow } from '../../test/platform/files'
import { passOf } from '../../test/stagePhone'
import type { ExecutionContext } from './executionState'
import { totalDistanceM } from './odometer'

const server = devServer()
const phone = freshPhone()
const LIN = 'user-linyuan'
const EVENT = { eventId: 'event-yadan', stageId: 'stage-yadan-1' }
const roadbook = () => server.state.events.roadbooks.get(EVENT.eventId, EVENT.stageId) as Roadbook

/**
 * A type import loads nothing at run time. The module itself is loaded inside enter(), which
 * assigns `store` anew, so a test should reach the store through run() and not keep an old one
 * across a restart.
 */
type Store = typeof import('./executionStore').useExecutionStore
let store: Store
let accessToken: string
const run = () => store.getState()

/** What the frame does for a user: the track first, then the run. */
async function enter(userId = LIN, cachedRoadbookVersionId: string | null = roadbook().versionId): Promise<void> {
  store = (await import('./executionStore')).useExecutionStore
  accessToken = phone.signIn(userId)
  await phone.state.hydrateOfflineQueue(userId)
  // The version given here is what the phone claims to have in its cache. By default it is the
  // server's own, so a stored run passes the check; a test that passes 'other' gets the run
  // rejected. A null checksum leaves the checksum out of the comparison.
  await run().hydrate({ currentUserId: userId, cachedRoadbookVersionId, cachedRoadbookChecksum: null })
  phone.state.setTrackContext({ userId, ...EVENT, roadbookVersionId: roadbook().versionId })
  await phone.settle()
}

/**
 * The version and the track id are read at the moment of the call, so a context made before a
 * track change still names the old track. `changes` comes last and wins.
 */
const context = (changes: Partial<ExecutionContext> = {}): ExecutionContext => ({
  userId: LIN,
  ...EVENT,
  roadbookVersionId: roadbook().versionId,
  roadbookChecksum: null,
  trackId: phone.state.trackId,
  ...changes,
})

/**
 * The events must come in this order: not_downloaded, downloaded, ready, running. The reducer
 * silently ignores an event that doesn't fit, so a wrong order would raise no error; the check of
 * the status is what would show it.
 */
async function start(): Promise<string> {
  run().beginStage(context())
  run().dispatch({ type: 'roadbook_downloaded' })
  run().dispatch({ type: 'precheck_passed' })
  await phone.state.startJourney({ accessToken, title: '雅丹' })
  run().dispatch({ type: 'started' })
  expect(run().execution.status).toBe('running')
  await phone.settle()
  return phone.state.trackId
}

const itemId = (seqNo: number) => itemIdOf(roadbook(), seqNo)

/**
 * Two separate records are written: the progress of the run, where boxes count from 0, and the
 * queue for the server, which carries the sequence number from 1. A test may give an id of its
 * own, such as 77, for a waypoint that the roadbook lacks.
 */
function pass(seqNo: number, roadbookItemId = itemId(seqNo)): void {
  run().markNodePassed(String(roadbookItemId), seqNo - 1)
  run().enqueuePass(passOf(seqNo, roadbookItemId))
}

/**
 * One fix for each second: drive(6) and drive(4) give the 10 points that the first test expects.
 */
const drive = (seconds: number) => phone.wait(seconds * 1000, () => phone.fix())
/** The server has the first points, and knows of no other phone that has begun the run at the same moment. */
async function setOut(): Promise<string> {
  const trackId = await start()
  await drive(25)
  return trackId
}
const finish = async (note: { early: boolean; reason: string } | null = null) => {
  const { finishCurrentStage } = await import('./finish/finishStage')
  // The promise is kept and awaited after the phone has settled. Awaited at once, it would keep
  // phone.settle() from running while the finish is under way.
  const done = finishCurrentStage({ accessToken, remoteTrack: { title: '雅丹' }, note })
  await phone.settle()
  await done
}
/** What the frame does every ten seconds. */
async function sync(): Promise<void> {
  await run().flushNodePasses(accessToken)
  await phone.state.drainPendingJourneys({ accessToken })
  // This comes last, so that the run is judged by what the two sends before it have left over.
  run().settleFinishedRun()
  await phone.settle()
}
/**
 * A track that the server doesn't know gives undefined for its points and its end. The conflicts
 * of waypoints are those of the whole server, not of this track alone, so an empty list also
 * speaks for the other runs.
 */
const atServer = (trackId: string) => {
  const track = server.state.tracks.get(trackId)
  return {
    passes: server.state.nodePasses.of(trackId).map(({ seq_no }) => seq_no),
    conflicts: [...(track?.conflicts ?? []), ...server.state.nodePasses.conflicts],
    points: track?.points.length,
    finished: track?.finished,
    note: track?.finishNote,
  }
}

beforeEach(() => enter())

test('a stage from its start to its end: the server has each point and each waypoint once', async () => {
  const trackId = await start()
  await drive(6)
  pass(1)
  pass(2)
  // The same waypoint again: neither the run nor the server may list it twice.
  pass(2)
  await drive(4)
  await finish()
  expect(run().execution).toMatchObject({ status: 'completed', passedItemIds: [1, 2].map((no) => `${itemId(no)}`) })
  expect(atServer(trackId)).toEqual({ passes: [1, 2], conflicts: [], points: 10, finished: true, note: null })

  // A completed run gives way to a new one and stays behind as lastCompletedRun. A run in
  // sync_failed doesn't give way; the test without network shows that.
  run().beginStage(context())
  expect(run().execution).toMatchObject({
    status: 'not_downloaded',
    passedItemIds: [],
    lastCompletedRun: { context: { trackId } },
  })
})

describe('killed', () => {
  // The step counts grow roughly twofold, so the kill falls close together early in the finish and
  // further apart towards its end. Each step is one turn of setImmediate.
  test.each([1, 4, 10, 20, 40, 80, 160, 320])(
    'after %d steps of the disk or the server in the middle of the finish',
    async (steps) => {
      const trackId = await start()
      await drive(3)
      pass(1)
      await drive(3)
      pass(2)
      await phone.settle()
      const { finishCurrentStage } = await import('./finish/finishStage')
      // Not awaited, because the restart has to overtake it.
      void finishCurrentStage({ accessToken, note: { early: true, reason: '车辆故障' } })
      for (let step = 0; step < steps; step += 1) await new Promise(setImmediate)
      await phone.restart()
      await enter()
      // A finish that the kill overtook is made again; a drive that it overtook goes on.
      const { status } = run().execution
      // Where the run stands depends on how much was saved before the kill. 'syncing' is not among
      // the answers: a run must not come back in a status in which nobody is sending any more.
      expect(['running', 'sync_failed', 'completed']).toContain(status)
      if (status !== 'completed') await finish({ early: true, reason: '车辆故障' })
      for (let pass = 0; pass < 3; pass += 1) await sync()
      expect(run().execution.status).toBe('completed')
      // The finish may have been made twice and sync() has run three times, yet there are 3 + 3 =
      // 6 points and each waypoint once.
      expect(atServer(trackId)).toEqual({
        passes: [1, 2],
        conflicts: [],
        points: 6,
        finished: true,
        note: { early: true, reason: '车辆故障' },
      })
    },
  )

  test.each([1, 3, 6, 10, 15, 20, 30, 50])(
    'after %d steps of the disk while the run gets another track',
    async (steps) => {
      await start()
      await drive(3)
      pass(1)
      await phone.settle()
      const { partFromTrack } = await import('./run/runActions')
      // Not awaited either: the kill may fall before, between or after the writes that move the
      // run to its new track.
      partFromTrack('track-20260501T010000Z-abc123')
      for (let step = 0; step < steps; step += 1) await new Promise(setImmediate)
      await phone.restart()
      await enter()
      const { resumeRun } = await import('./run/resumeRun')
      await resumeRun()
      expect(run().execution).toMatchObject({ status: 'running', passedItemIds: [`${itemId(1)}`] })
      // Which of the two tracks has won is left open. What counts is that the run, its queue of
      // waypoints and the phone name the same one, and that the waypoint is still waiting to be
      // sent.
      expect(run().execution.context?.trackId).toBe(phone.state.trackId)
      expect(run().nodePassQueue).toMatchObject({ trackId: phone.state.trackId, pending: [{ seqNo: 1 }] })
      expect(phone.state.sourceStatus.started).toBe(true)
    },
  )

  test('on the stage, the run comes back with its waypoints and its distance', async () => {
    const trackId = await start()
    // Two hops of 0.001 degrees of latitude are about 111 m each, so there is a distance that a
    // restart could lose.
    for (const lat of [40, 40.001, 40.002]) {
      run().advanceOdometer({ lat, lng: 94, accuracyM: 4, speedMps: 20, deviceTime: Date.now() })
      await phone.wait(8000)
    }
    pass(1)
    await phone.settle()
    const before = run()
    await phone.restart()
    await enter()
    expect(run()).toMatchObject({ execution: before.execution, odometer: before.odometer, restoreRejectedReason: null })
    expect(phone.state.trackId).toBe(trackId)
  })

  test('by a dead battery, it comes back without its last one and a half minutes', async () => {
    const trackId = await setOut()
    pass(1)
    const drivesOn = (seconds: number) =>
      phone.wait(seconds * 1000, () => {
        // The place follows from the clock, so a later call drives on from where the one before
        // stopped. A second adds 1000 / 1e8 = 0.00001 degrees, about 1.1 m, which makes roughly
        // 100 m in 90 seconds.
        const lat = 40 + (Date.now() % 1e7) / 1e8
        run().advanceOdometer({ lat, lng: 94, accuracyM: 4, speedMps: 20, deviceTime: Date.now() })
      })
    await drivesOn(90)
    const { odometer } = run()
    await drivesOn(95)
    await phone.losePower()
    await phone.launch()
    await enter()
    expect(run().execution).toMatchObject({ status: 'running', passedItemIds: [`${itemId(1)}`], context: { trackId } })
    // The reading was taken 95 seconds before the power went. Allowing 100 m below it grants the
    // loss of about another minute and a half at this pace.
    expect(run().odometer.rawTraveledM).toBeGreaterThan(odometer.rawTraveledM - 100)
    await run().flushNodePasses(accessToken)
    expect(atServer(trackId)).toMatchObject({ passes: [1], conflicts: [] })
  })

  test('right after the start, before anything of the track was saved, the track is recovered', async () => {
    const trackId = await start()
    await phone.kill()
    // The files of the run and its waypoints stay, and everything else goes, the track included.
    // This happens between kill and launch, while the app isn't running to write them again.
    for (const name of await listFiles('')) if (!/stage-execution|node-pass/.test(name)) await deleteFile(name)
    await phone.launch()
    await enter()
    // With its files gone the phone begins with a new track id, while the run still names the old
    // one. recoverTrack() has to take the old id up again, so that the six new points reach the
    // server under it.
    expect(phone.state.trackId).not.toBe(trackId)
    expect(phone.state.recoverTrack(trackId)).toBe(true)
    await phone.state.resumeCollecting()
    await drive(6)
    await phone.state.flushQueue()
    expect(atServer(trackId)).toMatchObject({ points: 6, conflicts: [] })
  })
})

/** The same driver's run of the stage on the phone that had it before. */
function runElsewhere(passed: number[]) {
  const id = 'track-20260501T015000Z-k3x9q2'
  const { tracks, nodePasses } = server.state
  const bound = { ...EVENT, userId: LIN, roadbookVersionId: roadbook().versionId, continuesTrackId: null, title: null }
  const track = tracks.create({ ...bound, id, deviceId: 'dev-android-0000000000000001', sourceMode: 'nmea_direct' })
  const pass = { waypoint_type: 'WPM', lat: 40, lng: 94, accuracy_m: 4, distance_m: 12, match_source: 'mobile' }
  const times = { pass_device_time: Date.now(), client_created_at: new Date().toISOString() }
  const passes = passed.map((seq_no) => ({ ...pass, ...times, seq_no, roadbook_item_id: itemId(seq_no) }))
  // The run is put straight into the server's state, past its requests; this phone can learn of it
  // from the server's answers alone.
  nodePasses.store(id, passes, roadbook())
  return track
}

describe('a stage that was begun on another phone, and without network on this one', () => {
  const otherRun = async () => (await import('./handover/otherRun')).useOtherRun.getState()

  // Six seconds without the server and forty with it: 46 points on the phone. The other run can't
  // be noticed until the server answers.
  async function startOffline() {
    server.moods.unreachable()
    const trackId = await start()
    await drive(6)
    server.moods.calm()
    await drive(40)
    return trackId
  }

  test('waits with its points until the driver goes on with that run, also over a kill', async () => {
    const first = runElsewhere([1, 5])
    const trackId = await startOffline()
    expect(await otherRun()).toMatchObject({ answer: 'offered', candidate: { trackId: first.id, passedCount: 2 } })
    await phone.restart()
    await enter()
    await phone.state.resumeCollecting()
    await drive(40)
    // The server is within reach by now, but the offer stands unanswered, so the phone must not
    // have created its track there yet. Points sent too early would begin a second run of the same
    // stage.
    expect(server.state.tracks.get(trackId)).toBeUndefined()
    expect((await otherRun()).answer).toBe('offered')

    const { goOnWithOtherRun } = await import('./handover/takeOver')
    const done = goOnWithOtherRun()
    await phone.settle()
    expect(await done).toBe(true)
    await phone.state.flushQueue()
    expect(first.handedOver).toBe(true)
    // 6 points without network, 40 before the restart and 40 after it make 86; none is lost while
    // the offer waits. The id is read from the phone again, in case taking over has changed it.
    expect(server.state.tracks.get(phone.state.trackId)).toMatchObject({
      continuesTrackId: first.id,
      points: { length: 86 },
    })
  })

  test('is a run of its own when the driver has said nothing until its end', async () => {
    const first = runElsewhere([1])
    const trackId = await startOffline()
    // Ending the stage without an answer settles the question: the track goes out by itself with
    // its 46 points, and the other run isn't marked as handed over.
    await finish()
    await sync()
    expect(first.handedOver).toBe(false)
    expect(atServer(trackId)).toMatchObject({ points: 46, finished: true })
  })
})

// The two ids differ in the time they carry. For the first, this phone's own waypoints 1 and 5 are
// joined with the other's 8; for the second, 8 stands alone.
test.each([
  ['the run that it has handed over', 'track-20260501T020100Z-k3x9q2', [1, 5, 8]],
  ['another run', 'track-20260501T060100Z-k3x9q2', [8]],
])('a phone that takes over again counts its own waypoints too, for %s', async (_, otherTrackId, expected) => {
  await start()
  await drive(6)
  pass(1)
  pass(5)
  run().noteHandover()
  await finish()
  await start()
  const { useWorkbenchStore } = await import('@/events/workbenchStore')
  // Waypoint 8 lies at 8 * 100 = 800 m. It is the furthest one in both cases, so the odometer has
  // to stand at 800 whether or not 1 and 5 are counted.
  const items = [1, 5, 8].map((seqNo) => ({ id: itemId(seqNo), distanceM: seqNo * 100 }))
  useWorkbenchStore.setState({ stageRoadbookCache: { [EVENT.stageId]: { items } as never } })
  const { replayRun } = await import('./handover/takeOver')
  replayRun(otherTrackId, [`${itemId(8)}`])
  expect(run().execution.passedItemIds).toEqual(expected.map((seqNo) => `${itemId(seqNo)}`))
  expect(totalDistanceM(run().odometer)).toBe(800)
})

describe('without network', () => {
  test('a finished run waits with its note, then ends by itself', async () => {
    const trackId = await start()
    server.moods.unreachable()
    await drive(5)
    pass(1)
    await finish({ early: true, reason: '身体原因' })
    // The message counts what is left: five points from five seconds of driving, and one waypoint.
    expect(run().execution).toMatchObject({
      status: 'sync_failed',
      lastBlockReason: expect.stringMatching(
        /^赛段已结束，数据待补传：.*还有 5 个 GPS 点待补传；还有 1 条节点记录待补传。联网后自动上传。$/,
      ),
    })
    // A run with unsent data can't be pushed aside by beginning the stage again.
    run().beginStage(context())
    expect(run().execution.status).toBe('sync_failed')
    await sync()
    server.moods.calm()
    await phone.wait(900_000)
    await sync()
    await sync()
    expect(run().execution).toMatchObject({ status: 'completed', lastBlockReason: null })
    expect(atServer(trackId)).toMatchObject({
      passes: [1],
      points: 5,
      finished: true,
      note: { early: true, reason: '身体原因' },
    })
  })

  test('after half an hour without a server, on a phone that saw its network all the time, the waypoints come with the points', async () => {
    const trackId = await start()
    server.moods.unreachable()
    pass(1)
    // Sixty tries, 30 seconds apart, make the half hour. After that one minute of network and a
    // single flush must be enough, so failures that have piled up may not put the next try far
    // off.
    for (let tries = 0; tries < 60; tries += 1) {
      await drive(30)
      await run().flushNodePasses(accessToken)
    }
    server.moods.calm()
    await drive(60)
    await run().flushNodePasses(accessToken)
    expect(atServer(trackId)).toMatchObject({ passes: [1], conflicts: [] })
  })

  test('one bar of signal: the driver waits for one silence, not for one with each step', async () => {
    const trackId = await start()
    await drive(60)
    pass(1)
    const { fetch } = globalThis
    // Connections stand, and nothing ever comes back.
    globalThis.fetch = (_, { signal } = {}) =>
      new Promise((_, reject) => signal?.addEventListener('abort', () => reject(signal.reason)))
    await drive(120)
    const { finishCurrentStage } = await import('./finish/finishStage')
    const done = finishCurrentStage({ accessToken, remoteTrack: { title: '雅丹' } })
    // The status is read before the finish is awaited, which proves that the finish gave up within
    // 16 seconds. A full time limit for each of its requests, one after another, would take
    // longer.
    await phone.wait(16_000)
    expect(run().execution.status).toBe('sync_failed')
    await done

    // Without the real fetch the syncs below would hang until their limits too.
    globalThis.fetch = fetch
    await phone.wait(900_000)
    await sync()
    await sync()
    expect(run().execution.status).toBe('completed')
    expect(atServer(trackId)).toMatchObject({ passes: [1], points: 180, finished: true, conflicts: [] })
  })

  test('a long backlog on a slow network goes on by itself, and the next stage can begin', async () => {
    const trackId = await start()
    server.moods.unreachable()
    await phone.wait(200_000, () => {
      // 200 seconds with 20 fixes each make the 4000 points. The added milliseconds give fixes of
      // the same second different times.
      for (let number = 0; number < 20; number += 1) phone.fix({ device_time: Date.now() + number })
    })
    server.moods.calm()
    const { fetch } = globalThis
    globalThis.fetch = async (...request) => {
      await new Promise((resolve) => setTimeout(resolve, 6000))
      return fetch(...request)
    }
    const { finishCurrentStage } = await import('./finish/finishStage')
    const done = finishCurrentStage({ accessToken })
    // At six seconds for each request the backlog doesn't fit into the minute that the driver
    // waits, so the run falls to sync_failed and the rest is left to the rounds below.
    await phone.wait(61_000)
    expect(run().execution.status).toBe('sync_failed')
    await done
    for (let passes = 0; passes < 10; passes += 1) {
      // Not awaited, so that the clock can move on for 20 seconds while the requests are under
      // way.
      void phone.state.drainPendingJourneys({ accessToken, isTimed: true })
      await phone.wait(20_000)
    }
    await run().settleFinishedRun()
    expect(run().execution.status).toBe('completed')
    expect(atServer(trackId)).toMatchObject({ points: 4000, finished: true, conflicts: [] })
  })

  test.each([
    ['without network all the time', true],
    ['with a part of it sent before', false],
  ])('a stage of an event that was archived meanwhile waits for nothing, and says so: %s', async (_, isOffline) => {
    // Here the server has not heard of the track when the event is archived; in the other case it
    // already holds the first part.
    if (isOffline) server.moods.unreachable()
    const trackId = await start()
    await drive(20)
    server.moods.unreachable()
    await drive(5)
    pass(1)
    await finish()
    expect(run().execution.status).toBe('sync_failed')
    server.moods.calm()
    server.state.events.archive(EVENT.eventId)
    await phone.wait(900_000)
    await sync()
    await phone.wait(60_000)
    await sync()
    const settled = { status: 'completed', lastBlockReason: '活动已归档，服务器不再接收。这条轨迹保留在本机。' }
    expect(run().execution).toMatchObject(settled)
    // The run is settled, but its track stays on the phone's list, as the message says. The
    // waypoints, in contrast, no longer wait to be sent.
    expect(phone.state.pendingJourneyTrackIds).toEqual([trackId])
    expect(run().nodePassQueue.pending).toEqual([])
    await phone.restart()
    await enter()
    expect(run().execution).toMatchObject(settled)
  })

  test('a stage whose event is archived before its end has nothing to wait for', async () => {
    await start()
    await drive(20)
    server.state.events.archive(EVENT.eventId)
    // No sync() follows in this test: the refusal during the finish has to complete the run at
    // once, without a stay in sync_failed. The driver reads the app's own wording, not the
    // server's.
    server.moods.refuse(409, { path: '/finish', detail: '活动已归档，服务器不再接收数据。' })
    await drive(5)
    await finish()
    expect(run().execution).toMatchObject({
      status: 'completed',
      lastBlockReason: '活动已归档，服务器不再接收。这条轨迹保留在本机。',
    })
  })

  test('the next check gives the next run its own track, and the one before is sent all the same', async () => {
    const first = await start()
    await drive(4)
    pass(1)
    // Unlike the refusal for an archived event, this 409 may pass with time. The run must stay
    // unsettled and show the server's reason.
    server.moods.refuse(409, { path: '/finish', detail: '赛段还没有开放结束' })
    server.moods.refuse(503, { path: 'node-passes' })
    await finish({ early: true, reason: '其他' })
    expect(run().execution.lastBlockReason).toContain('赛段还没有开放结束')
    server.moods.calm()
    // The next context goes without a track id, since the finished run keeps the old one. The new
    // run gets its own at its start.
    const { trackId: _, ...next } = context()
    run().leaveFinishedRun(next)
    expect(run().execution).toMatchObject({ status: 'downloaded', lastCompletedRun: { context: { trackId: first } } })
    const second = await setOut()
    expect(second).not.toBe(first)
    pass(1)
    await phone.wait(60_000)
    await sync()
    // The first run's waypoint, end and note arrive while the second is being driven, and each
    // lands on its own track.
    expect(atServer(first)).toMatchObject({ passes: [1], finished: true, note: { early: true, reason: '其他' } })
    expect(atServer(second)).toMatchObject({ passes: [1], finished: false })
  })
})

describe('waypoints', () => {
  test('a lost answer doubles none; a refused one is set aside and holds up nobody', async () => {
    const trackId = await setOut()
    pass(1)
    // The server stores the waypoint, but the phone hears nothing and has to send it again. The
    // repeat may neither count twice nor raise a conflict.
    server.moods.add({ kind: 'lose-answer', path: 'node-passes', times: 1 })
    await run().flushNodePasses(accessToken)
    pass(2, 77)
    pass(3)
    await phone.wait(10_000)
    await run().flushNodePasses(accessToken)
    expect(atServer(trackId)).toMatchObject({ passes: [1, 3], conflicts: [] })
    const { describeBlockedNodePasses } = await import('./passes/nodePassQueue')
    expect(describeBlockedNodePasses(run().nodePassQueue)).toBe(
      '有 1 条过点记录未能上传（路书中没有这个航点。），请联系赛会',
    )
    await finish()
    expect(run().execution.status).toBe('completed')
  })

  // 410 sets the whole batch aside, while 401 and 503 leave it waiting for a later try. With 422
  // one faulty waypoint is singled out and the other five still arrive.
  test.each([
    [422, { pending: 0, refused: 1, sent: 5 }],
    [410, { pending: 0, refused: 6, sent: 0 }],
    [401, { pending: 6, refused: 0, sent: 0 }],
    [503, { pending: 6, refused: 0, sent: 0 }],
  ])('a batch that is refused with %d', async (status, expected) => {
    const trackId = await setOut()
    for (let seqNo = 1; seqNo <= 6; seqNo += 1) pass(seqNo)
    // For 422 one pass is at fault: the whole is refused, then the half and the part that hold it.
    if (status === 422) {
      store.setState(({ nodePassQueue }) => ({
        nodePassQueue: {
          ...nodePassQueue,
          pending: nodePassQueue.pending.map((one, index) => (index === 3 ? { ...one, lat: 95 } : one)),
        },
      }))
    } else server.moods.refuse(status, { path: 'node-passes', detail: '不收' })
    await run().flushNodePasses(accessToken)
    const { pending, refused } = run().nodePassQueue
    expect({
      pending: pending.length,
      refused: refused.flatMap((group) => group.pending).length,
      sent: atServer(trackId).passes.length,
    }).toEqual(expected)
    expect(takeMistakes().length > 0).toBe(status === 422)
  })

  test('an earlier run that is refused holds up none behind it, says why, and is sent once it may', async () => {
    const tracks: string[] = []
    // Three finished runs, each with one waypoint held back by a single 503, leave three groups in
    // the queue.
    for (const _ of [1, 2, 3]) {
      tracks.push(await start())
      pass(1)
      server.moods.refuse(503, { path: 'node-passes', times: 1 })
      await finish()
      const { trackId: __, ...next } = context()
      run().leaveFinishedRun(next)
    }
    const passes = () => tracks.map((trackId) => atServer(trackId).passes.length)
    // The function used here is declared a line later. That works because reason() isn't called
    // before the import has finished.
    const reason = () => describeBlockedNodePasses(run().nodePassQueue)
    const { describeBlockedNodePasses } = await import('./passes/nodePassQueue')
    // The path names the first track, so the refusal hits that run alone. It can be lifted again:
    // a 403 is reported to the driver, but the waypoint is kept for another try.
    const letIn = server.moods.refuse(403, { path: `${tracks[0]}/roadbook-node-passes`, detail: '你不在这场赛事里' })
    await phone.wait(900_000)
    await run().flushNodePasses(accessToken)
    expect(passes()).toEqual([0, 1, 1])
    expect(reason()).toBe('有 1 条过点记录未能上传（你不在这场赛事里），请联系赛会')
    letIn()
    await phone.wait(900_000)
    await run().flushNodePasses(accessToken)
    expect(passes()).toEqual([1, 1, 1])
    expect(reason()).toBeNull()
  })

  test('whoever has everything sent at once reaches an earlier run behind one that the server fails on', async () => {
    const first = await start()
    pass(1)
    server.moods.refuse(503, { path: 'node-passes', times: 1 })
    await finish()
    const { trackId: _, ...next } = context()
    run().leaveFinishedRun(next)
    const second = await setOut()
    pass(1)
    // The newer run keeps failing, as no number of times is given. The flush has to go past it and
    // still reach the older one.
    server.moods.refuse(503, { path: `${second}/roadbook-node-passes` })
    const { flushAllPasses } = await import('./passes/passFlush')
    await flushAllPasses(accessToken)
    expect(atServer(first).passes).toEqual([1])
    expect(atServer(second).passes).toEqual([])
  })

  test('a track that the server has lost is made again', async () => {
    const trackId = await setOut()
    pass(1)
    server.state.tracks.forget(trackId)
    // One call must notice the loss, create the track again under the same id and then deliver the
    // waypoint.
    await run().flushNodePasses(accessToken)
    expect(atServer(trackId).passes).toEqual([1])
  })
})

describe('another user', () => {
  test.each(['running', 'ready', 'sync_failed', 'completed'])('gets nothing of a run that is %s', async (status) => {
    await start()
    pass(1)
    // The status is set directly, past the reducer, so that each case has the same waypoint and
    // differs in its status alone.
    store.setState(({ execution }) => ({ execution: { ...execution, status: status as never } }))
    run().markNodePassed('x', 9)
    await phone.settle()
    await phone.restart()
    await enter('user-suhe')
    expect(run()).toMatchObject({
      execution: { status: 'not_downloaded', context: null, passedItemIds: [] },
      nodePassQueue: { pending: [], trackId: null },
      restoreRejectedReason: status === 'running' ? '登录用户已变更，不能恢复上一次赛段执行。' : null,
    })
    const vault = JSON.parse(readTextNow('ranvik-offline-vault.json') ?? '{}')
    // The waypoint isn't lost with the change of user: it lies in the vault under its owner. 'x'
    // is missing there because it was marked as passed but not put in the queue.
    expect(vault.owners).toMatchObject([{ userId: LIN, nodePassGroups: [{ pending: [{ seqNo: 1 }] }] }])
  })

  test('who signs in during the finish is left in peace', async () => {
    const trackId = await start()
    await drive(3)
    // The delay keeps the finish under way while the second user signs in. When it ends, it must
    // not write its result into that user's run.
    server.moods.add({ kind: 'slow', ms: 200 })
    const { finishCurrentStage } = await import('./finish/finishStage')
    const done = finishCurrentStage({ accessToken })
    await enter('user-suhe')
    await done
    expect(run().execution).toMatchObject({ status: 'not_downloaded', context: null })
    expect(phone.state.trackId).not.toBe(trackId)
  })
})

test('looking at another stage disturbs nothing; a roadbook that has changed ends a stored run', async () => {
  const trackId = await start()
  const { execution } = run()
  // The wrong version does no harm while the run is live in memory. After the restart below, the
  // same version makes the stored run fail its check.
  await run().hydrate({ currentUserId: LIN, cachedRoadbookVersionId: 'other', cachedRoadbookChecksum: null })
  phone.state.setTrackContext({ userId: LIN, eventId: 'event-qilian', stageId: null })
  run().beginStage(context({ stageId: 'stage-yadan-2' }))
  // The very same object must still be there, so not even an equal copy may have been written.
  expect(run().execution).toBe(execution)
  expect(phone.state.trackId).toBe(trackId)

  await phone.restart()
  await enter(LIN, 'other')
  expect(run()).toMatchObject({
    execution: { status: 'not_downloaded' },
    restoreRejectedReason: '本地路书版本与执行记录不一致，请重新下载路书。',
  })
})
