/*
 * Runs the journey's whole life, from start through sending to finish and GPS silence, on a
 * simulated phone against the development server. The tests act through the phone's state and its
 * fixes, let time pass, and then compare what the phone holds with what the server has received.
 * Moods make the server refuse requests or drop out of reach until they are calmed. Many tests
 * deliberately leave a call unawaited, so that a fix, a stop or a new context falls into the
 * middle of it.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { Tracks } from '../../../dev-server/tracks/tracks'
import { devServer, takeMistakes } from '../../../test/devServer'
import { freshPhone } from '../../../test/phone'

const server = devServer()
const phone = freshPhone()
let accessToken: string

beforeEach(async () => {
  accessToken = await phone.enter('user-linyuan')
})

/**
 * One fix a second: `drive(7)` leaves seven points. The last comes a second before the drive is
 * over, which is why silences measured further down are a second longer than the wait.
 */
const drive = (seconds: number) => phone.wait(seconds * 1000, () => phone.fix())
const start = () => phone.state.startJourney({ accessToken, title: '沙海' })
/**
 * The default is evaluated at each call and follows the live track. Tests that end a journey have
 * to note the id first, because a new track takes its place.
 */
const track = (id = phone.state.trackId) => server.state.tracks.get(id)
/**
 * Sizes in the order of the requests, refused ones included. A request without a body counts as 0.
 */
const batches = () =>
  server.state.requestsTo('/points').map(({ body }) => (body as { points: unknown[] } | undefined)?.points.length ?? 0)

const OFFLINE_START = '当前网络不可用，旅程将在本地记录，恢复网络后可补传。'
const NO_SERVER_TRACK = '旅程尚未同步到服务器，GPS 点已保存在本地。'
const NO_EVENT = '请先选择一个活动，再开始旅程。'

describe('starting a journey', () => {
  test('creates the server track with its context and records', async () => {
    phone.state.setTrackContext({
      eventId: 'event-dunes',
      userId: 'user-linyuan',
      stageId: 's1',
      roadbookVersionId: 'v1',
    })
    phone.state.setContinuesTrack('track-20260501T010000Z-abc123')
    expect(await start()).toBe(true)
    expect(phone.state).toMatchObject({ runtimeState: 'running', currentTrackTitle: '沙海', remoteTrackReady: true })
    const continuesTrackId = 'track-20260501T010000Z-abc123'
    expect(track()).toMatchObject({ eventId: 'event-dunes', stageId: 's1', roadbookVersionId: 'v1', continuesTrackId })
    expect(track()?.deviceId).toMatch(/^dev-/)
  })

  // The fix between the call and its refusal is the delicate one: it arrives while the start is
  // still undecided, and must not be left behind as a recorded point.
  test('a phone that was only tried out records nothing when the server refuses the journey', async () => {
    const { endTryOut, tryOut } = await import('./journey')
    phone.state.setTrackContext({ eventId: 'event-dunes', userId: 'user-linyuan' })
    await tryOut()
    await drive(5)
    server.moods.refuse(403, { path: '/tracks', detail: '你不在这个活动里。' })
    const refused = expect(start()).rejects.toThrow()
    phone.fix()
    await refused
    await drive(5)
    expect(phone.state).toMatchObject({ pointsQueued: 0, pointsReceived: 0 })
    await endTryOut()
    expect(phone.state.sourceStatus.started).toBe(false)
  })

  test('needs an event', async () => {
    phone.state.setTrackContext({ eventId: null, userId: 'user-linyuan' })
    await expect(start()).rejects.toThrow(NO_EVENT)
    expect(phone.state).toMatchObject({ runtimeState: 'error', lastError: NO_EVENT })
    expect(phone.state.sourceStatus.started).toBe(false)
  })

  // Here the context is marked `isOpen`, so the start waits, where the test above is turned down
  // at once. It is not awaited at first, since the event it needs is only set a second later.
  test('right after a start of the app waits for the selected event', async () => {
    await phone.restart()
    phone.signIn('user-linyuan')
    await phone.state.hydrateOfflineQueue('user-linyuan')
    // After the first sign-in the phone knows no event until the server has told the user's.
    phone.state.setTrackContext({ eventId: null, userId: 'user-linyuan', isOpen: true })
    const started = start()
    await phone.wait(1000)
    phone.state.setTrackContext({ eventId: 'event-dunes', userId: 'user-linyuan' })
    expect(await started).toBe(true)
  })

  // Three answers in turn: no network lets the recording begin, a refusal of the track shows the
  // server's words but costs no points, and the calm server finally gets all six.
  test('records without network too, and sends once the track exists', async () => {
    server.moods.unreachable()
    expect(await start()).toBe(false)
    expect(phone.state).toMatchObject({ lastError: OFFLINE_START, currentTrackTitle: '沙海', runtimeState: 'running' })
    await drive(6)
    expect(phone.state.lastUploadResult?.message).toBe(NO_SERVER_TRACK)
    server.moods.calm()
    server.moods.refuse(403, { path: '/tracks', detail: '你不在这个活动里。' })
    await phone.state.flushQueue()
    expect(phone.state.lastError).toBe('你不在这个活动里。')
    server.moods.calm()
    await phone.state.flushQueue()
    expect(track()).toMatchObject({ title: '沙海', points: { length: 6 } })
  })

  // These statuses are treated like a missing network: the start resolves to false and records. A
  // 403 or 409 makes it reject instead.
  test.each([408, 500, 503])('a server in trouble (%i) holds up nobody', async (status) => {
    server.moods.refuse(status, { path: '/tracks', detail: 'Internal Server Error' })
    expect(await start()).toBe(false)
    expect(phone.state).toMatchObject({ lastError: OFFLINE_START, runtimeState: 'running' })
    await drive(6)
    expect(phone.state.lastUploadResult?.message).toBe(NO_SERVER_TRACK)
    server.moods.calm()
    await phone.state.flushQueue()
    expect(track()).toMatchObject({ points: { length: 6 } })
  })

  // First the id is taken on the server while the phone has no points, so it can simply change.
  // Then one point is already queued under the id: the start rejects and the point stays.
  test('takes another id when the server has this one bound elsewhere, unless points carry it', async () => {
    const { trackId } = phone.state
    const taken = { id: trackId, userId: 'user-suhe', eventId: 'event-x', deviceId: '', sourceMode: '', title: null }
    server.state.tracks.create({ ...taken, stageId: null, roadbookVersionId: null, continuesTrackId: null })
    expect(await start()).toBe(true)
    expect(phone.state.trackId).not.toBe(trackId)

    phone.state.startNewTrack()
    phone.fix()
    server.moods.refuse(409, { path: '/tracks', detail: 'track already bound to a different user' })
    await expect(start()).rejects.toThrow('track already bound to a different user')
    expect(phone.state.pointsQueued).toBe(1)
  })
})

// The repeat comes after a different fix, so comparing with the latest point alone would not catch
// it. The last point stays at latitude 41, untouched by the repeat and by the fix without a
// latitude.
test('each fix counts once, and one without a place not at all', async () => {
  await start()
  const first = phone.fix()
  phone.fix({ lat: 41, source: 'system_gnss' })
  phone.fix(first)
  phone.fix({ lat: Number.NaN })
  expect(phone.state).toMatchObject({ pointsReceived: 2, lastPoint: { lat: 41 } })
})

// The fix is stamped 68 s back and two more seconds pass. For the system's location its own stamp
// counts, 68 + 2 = 70 s; for the outside receiver only the 2 s since it arrived.
test.each([
  ['system_location', 70_000],
  ['nmea_direct', 2000],
] as const)('a point of %s beside a phone that is ahead is %i ms old', async (source, ageMs) => {
  const { ageOfLastPoint } = await import('./pointIntake')
  await start()
  expect(ageOfLastPoint()).toBeNull()
  phone.fix({ source, device_time: Date.now() - 68_000 })
  await phone.wait(2000)
  expect(ageOfLastPoint()).toBe(ageMs)
})

test('an outside receiver gives fresh points also after the network has set the phone right', async () => {
  const { ageOfLastPoint } = await import('./pointIntake')
  phone.setClockTo(300_000)
  await start()
  phone.setClockTo(0)
  phone.fix()
  await phone.wait(2000)
  expect(ageOfLastPoint()).toBe(2000)
})

describe('sending', () => {
  // Of the six points driven, five have gone with the timer and one waits. The 199 that follow
  // make it a full batch of 200, which leaves without any time passing.
  test('takes the timer for a few points, batches at once for many', async () => {
    await start()
    await drive(4)
    expect(batches()).toEqual([])
    await drive(2)
    expect(batches()).toEqual([5])
    for (let fix = 0; fix < 199; fix += 1) phone.fix({ lat: 41 + fix / 1000 })
    await phone.settle()
    expect(batches()).toEqual([5, 200])
  })

  // Every acknowledged point brings forth another fix. A flush that went on until the queue was
  // empty would never return, so it has to leave the newcomer for later.
  test('comes to an end while further points keep arriving', async () => {
    await start()
    phone.fix()
    const stop = phone.store.subscribe((state, before) => {
      if (state.pointsUploaded > before.pointsUploaded) phone.fix({ lat: 41 + state.pointsUploaded })
    })
    await phone.state.flushQueue()
    stop()
    expect(batches()).toEqual([1])
  })

  // Only the first request is refused. Its five points keep their place at the head of the queue,
  // so the server ends up with the numbers in order, without a gap or a repeat.
  test('holds a batch that is refused for now, in front of what came later', async () => {
    await start()
    server.moods.refuse(503, { path: '/points', times: 1, detail: 'busy' })
    await drive(5)
    expect(phone.state).toMatchObject({
      uploadFailures: 1,
      lastError: expect.stringContaining('busy'),
      pointsQueued: 5,
    })
    await drive(5)
    expect(
      track()
        ?.points.map((point) => point.sequence_no)
        .slice(0, 6),
    ).toEqual([1, 2, 3, 4, 5, 6])
  })

  // 230 good points, a bad one and 219 more make 450, so the bad one has number 231 and 449 are
  // uploaded. Fewer than 40 requests rule out a search that sends the points singly.
  test('finds the one bad point of a batch, which goes to the vault alone', async () => {
    await start()
    server.moods.unreachable()
    await drive(230)
    phone.fix({ lat: 50, speed: 5000 })
    await drive(219)
    server.moods.calm()
    await phone.state.flushQueue()
    expect(phone.state).toMatchObject({ pointsQueued: 0, pointsUploaded: 449 })
    const [journey] = phone.inVault('user-linyuan')
    expect(journey).toMatchObject({ trackId: phone.state.trackId, points: [{ sequence_no: 231 }] })
    expect(journey?.lastError).toMatch(/^服务器拒收了 1 个点（HTTP 422：.{1,120}），已存入本机保险柜/)
    expect(batches().filter((size) => size > 0).length).toBeLessThan(40)
    expect(takeMistakes()).toContainEqual(expect.stringContaining('speed: expected a number from 0 to 400'))
  })

  // Here no part of a batch is good, so searching for the culprit would be in vain. All 450 points
  // have to reach the vault with fewer than 30 requests.
  test('gives up on the points one by one when the server refuses them all', async () => {
    await start()
    server.moods.refuse(422, { path: '/points' })
    for (let fix = 0; fix < 450; fix += 1) phone.fix({ lat: 41 + fix / 1000 })
    await phone.wait(60_000)
    expect(phone.state.pointsQueued).toBe(0)
    expect(phone.inVault('user-linyuan')[0]?.points).toHaveLength(450)
    expect(batches().length).toBeLessThan(30)
  })

  // Nothing calls `flushQueue` or starts the journey again: the missing track has to be noticed
  // while fixes keep coming. In the last case `track()` looks up the new id, which has only the
  // points of the final minute.
  test.each([
    ['began without network', () => {}],
    [
      'was lost by the server',
      () => {
        server.state.tracks = new Tracks()
      },
    ],
    ['was begun by hand', () => phone.state.startNewTrack()],
  ])('creates the server track that is missing while the app stays in front: it %s', async (why, happen) => {
    // This case needs the trouble before the start; the other two do their harm after 20 seconds
    // of driving.
    if (why.startsWith('began')) server.moods.unreachable()
    await start()
    await drive(20)
    server.moods.calm()
    happen()
    await drive(60)
    expect(track()?.points.length).toBeGreaterThan(50)
  })

  // The two points are still unsent at the sign-out. Neither a minute of waiting nor an explicit
  // flush may cause a single request until the user is back.
  test('ends with the sign-out and goes on with the next sign-in', async () => {
    await start()
    await drive(2)
    server.moods.unreachable()
    await phone.state.stop()
    server.moods.calm()
    phone.signIn(null)
    const before = server.state.requests.length
    await phone.wait(60_000)
    await phone.state.flushQueue()
    expect(server.state.requests.length).toBe(before)
    await phone.enter('user-linyuan')
    expect(track()?.points).toHaveLength(2)
  })

  // Points leave the queue only once the vault has them. Dropping them on the refusal alone would
  // lose them while the disk is full.
  test('keeps a refused batch for as long as the vault can not be written', async () => {
    await start()
    server.moods.refuse(422, { path: '/points' })
    phone.diskFull = true
    await drive(5)
    expect(phone.state.pointsQueued).toBe(5)
    phone.diskFull = false
    await phone.wait(5000)
    expect(phone.state.pointsQueued).toBe(0)
    expect(phone.inVault('user-linyuan')[0]?.points).toHaveLength(5)
  })

  test('goes on after a stop until everything is there', async () => {
    await start()
    await drive(3)
    server.moods.refuse(503, { path: '/points', times: 3 })
    await phone.state.stop()
    expect(phone.state.pointsQueued).toBe(3)
    await phone.wait(60_000)
    expect(track()?.points).toHaveLength(3)
  })

  // An empty queue is normally passed over in silence; only a caller that asks for it gets the
  // message. Points recorded while uploading is off are kept, and switching it on again sends all
  // six without a flush.
  test('tells when there is nothing to send, and waits while it is switched off', async () => {
    await start()
    await phone.state.flushQueue()
    expect(phone.state.lastError).toBe(null)
    await phone.state.flushQueue({ saysWhenEmpty: true })
    expect(phone.state.lastError).toBe('当前没有待上传的轨迹点，请先开始轨迹或导入文件。')
    phone.state.toggleUploadEnabled()
    await drive(6)
    expect(phone.state.lastUploadResult?.message).toBe('当前已关闭上传，仅保留本地预览。')
    phone.state.toggleUploadEnabled()
    await phone.settle()
    expect(track()?.points).toHaveLength(6)
  })

  test('raises what the server says about the track', async () => {
    await start()
    const { trackId } = phone.state
    // The marks are put on the server's record directly, so the phone can only learn of them from
    // the answer to its next batch, which the five seconds of driving bring about.
    Object.assign(track() ?? {}, { handedOver: true, endedByOrganizer: true })
    await drive(5)
    expect(phone.state).toMatchObject({ handedOverTrackId: trackId, organizerEndedTrackId: trackId })
  })
})

describe('ending a journey', () => {
  const note = { early: true, reason: '车辆故障' }

  test('reports the finish, also for what is parked after it, and begins a new track', async () => {
    await start()
    await drive(7)
    const { trackId } = phone.state
    await phone.state.endJourney({ accessToken, note })
    expect(track(trackId)).toMatchObject({ finished: true, finishNote: note })
    expect(track(trackId)?.points).toHaveLength(7)
    expect(phone.state.trackId).not.toBe(trackId)
    expect(phone.state.lastUploadResult?.message).toBe('已补传一条旅程：沙海（7 个点）')
  })

  // The parked journey carries the finish and its note along with the points, so the end can still
  // be reported when the network is back.
  test('without a server track keeps everything for later', async () => {
    server.moods.unreachable()
    await start()
    await drive(37)
    await phone.state.endJourney({ accessToken, note })
    expect(phone.state.lastUploadResult?.message).toBe('赛段已结束（离线）：37 个点已存入待补传，联网后自动上传。')
    expect(phone.state.collectUnsentJourneys()).toMatchObject([{ finished: true, finishNote: note }])
  })

  // The fix has a place of its own and would not be dropped as a repeat. That the count stays at 3
  // shows that intake closes before the sending is over.
  test('takes no fix that comes while the rest is being sent', async () => {
    await start()
    await drive(3)
    const stopped = phone.state.stop()
    phone.fix({ lat: 50 })
    await stopped
    expect(phone.state).toMatchObject({ pointsReceived: 3, runtimeState: 'stopped' })
  })

  // Whatever keeps the finish from getting through, the journey is parked with its note, and
  // draining the parked journeys later reports it.
  test.each([
    ['out of reach', () => server.moods.unreachable()],
    ['wants a new session', () => server.moods.refuse(401)],
    ['is busy', () => server.moods.refuse(503, { path: '/finish' })],
  ])('owes the finish to a server that %s', async (_, trouble) => {
    await start()
    await drive(7)
    const { trackId } = phone.state
    trouble()
    await phone.state.endJourney({ accessToken, note })
    expect(phone.state.lastUploadResult?.message).toBe('赛段已结束（离线）：结束确认待补传，联网后自动完成。')
    server.moods.calm()
    await phone.state.drainPendingJourneys({ accessToken })
    expect(track(trackId)).toMatchObject({ finished: true, finishNote: note })
  })

  // A 409 for a track that is already finished counts as success: nothing is parked, no error is
  // shown and a new track begins.
  test('has nothing more to say to a server that has ended the track itself', async () => {
    await start()
    await drive(7)
    const { trackId } = phone.state
    Object.assign(track() ?? {}, { finished: true })
    server.moods.refuse(409, { path: '/finish', detail: '轨迹已经结束' })
    await phone.state.endJourney({ accessToken })
    expect(phone.state).toMatchObject({ pendingJourneyCount: 0, lastError: null })
    expect(phone.state.trackId).not.toBe(trackId)
  })

  // Unlike the cases before, this refusal is final for now. Moving on to a new track would hide
  // that the stage has not ended, so the live one stays, with the server's words as its error.
  test('stays with the track when the server refuses', async () => {
    await start()
    await drive(7)
    const { trackId } = phone.state
    server.moods.refuse(400, { path: '/finish', detail: '赛段尚未开始' })
    await phone.state.endJourney({ accessToken })
    expect(phone.state).toMatchObject({ trackId, runtimeState: 'error', lastError: '赛段尚未开始' })
  })
})

describe('a silent GPS', () => {
  const events = () => track()?.deviceEvents.map((event) => [event.event_type, event.detail])

  // In 70 s of silence restarts fall due after 10, 20 and 40 s and the GPS is stuck after 60; the
  // fourth would come at 80. The silence lasts 71,000 ms, as the last fix was a second old when
  // the wait began.
  test('is restarted, reported and found again', async () => {
    await start()
    await drive(3)
    await phone.wait(70_000)
    expect(phone.state.gpsWatchdog.status).toBe('stuck')
    phone.fix({ source: 'system_gnss' })
    expect(phone.state.gpsWatchdog.status).toBe('ok')
    await phone.settle()
    const { flushDeviceEvents } = await import('../deviceEvents')
    await flushDeviceEvents({ accessToken, deviceId: 'dev-android-1234' })
    expect(events()).toEqual([
      ['gps_lost', { first_fix: false }],
      ['gps_restart', { attempt: 1 }],
      ['gps_restart', { attempt: 2 }],
      ['gps_restart', { attempt: 3 }],
      ['gps_stuck', { attempts: 3 }],
      ['gps_recovered', { lost_ms: 71_000 }],
      ['source_switch', { from: 'system_location', to: 'system_gnss' }],
    ])
  })

  // After five minutes without the receiver the attempts must still go on, so that it is found
  // within 11 s of its return. The second half checks the opposite: a stop ends them, even when
  // the receiver comes back.
  test('because the outside receiver is off is tried again for as long as the stage runs', async () => {
    phone.receiverIsMissing = true
    phone.store.setState({ sourceMode: 'nmea_direct' })
    const { trackId } = phone.state
    phone.state.setStageRun({
      trackId,
      eventId: 'event-dunes',
      stageId: 'stage-1',
      roadbookVersionId: 'v1',
      isDriven: true,
    })
    await phone.state.resumeCollecting()
    await phone.wait(300_000)
    expect(phone.state.sourceStatus).toMatchObject({ started: false, lastError: '没有找到外部设备' })
    phone.receiverIsMissing = false
    await phone.wait(11_000)
    phone.fix()
    expect(phone.state.pointsReceived).toBe(1)
    await phone.state.stop()
    phone.receiverIsMissing = true
    await phone.state.start()
    await phone.state.stop()
    phone.receiverIsMissing = false
    await phone.wait(30_000)
    expect(phone.state.runtimeState).toBe('stopped')
  })

  // The first return from the background changes nothing, since the permission is still missing.
  // After the second no time passes before the fix, so the start has to come from the return
  // itself and not from a timer.
  test('for lack of the permission goes on as soon as the driver comes back from the settings', async () => {
    phone.locationIs = 'refused'
    await start()
    phone.state.setAppActive(false)
    phone.state.setAppActive(true)
    await phone.settle()
    expect(phone.state.sourceStatus.state).toBe('error')
    phone.state.setAppActive(false)
    phone.locationIs = 'on'
    phone.state.setAppActive(true)
    await phone.settle()
    phone.fix()
    expect(phone.state.pointsReceived).toBe(1)
  })

  // By the settable clock the last point would lie almost an hour in the future and the silence
  // would go unnoticed. Twelve seconds are enough for the first restart but not for the second.
  test('is noticed though the clock was set back meanwhile', async () => {
    await start()
    await drive(3)
    phone.setClock(-3_600_000)
    await phone.wait(12_000)
    expect(phone.state.gpsWatchdog).toMatchObject({ status: 'reconnecting', attempts: 1 })
  })

  // Setting the time fires no timers, so the fix arrives before any check of the silence. Taking
  // it in has to report the loss first and then the recovery, with no restart in between.
  test('that slept with the app is told, though the first fix comes before the watchdog looks', async () => {
    await start()
    await drive(3)
    vi.setSystemTime(Date.now() + 600_000)
    phone.fix()
    await phone.settle()
    const { flushDeviceEvents } = await import('../deviceEvents')
    await flushDeviceEvents({ accessToken, deviceId: 'dev-android-1234' })
    expect(events()).toEqual([
      ['gps_lost', { first_fix: false }],
      ['gps_recovered', { lost_ms: 601_000 }],
    ])
  })

  test.each([
    ['off', 1],
    ['refused', 0],
  ] as const)('from the start, with the location %s, is tried again or not', async (locationIs, received) => {
    phone.locationIs = locationIs
    await start()
    await phone.wait(30_000)
    expect(phone.state.sourceStatus.state).toBe('error')
    if (locationIs === 'off') phone.locationIs = 'on'
    await phone.wait(90_000)
    phone.fix()
    expect(phone.state.pointsReceived).toBe(received)
  })

  // The start stays unawaited because its question is never answered. A restart in these three
  // minutes would ask a second time, so a count of one shows that there was none.
  test('is none while the driver is still asked for the location: the question stands', async () => {
    phone.locationIs = 'asked'
    void start()
    await phone.wait(180_000)
    expect(phone.openQuestions).toBe(1)
  })

  // The 30 s in the background are three times what counts as lost in front. Afterwards the stop
  // overtakes a restart that is still under way, which must not bring the source back to life.
  test('in the background is none of its business, nor after a stop', async () => {
    await start()
    await drive(3)
    phone.state.setAppActive(false)
    await phone.wait(30_000)
    expect(phone.state.gpsWatchdog.status).toBe('ok')
    phone.state.setAppActive(true)
    const restarted = phone.state.restartSource()
    await phone.state.stop()
    await restarted
    await phone.wait(30_000)
    expect(phone.state).toMatchObject({ runtimeState: 'stopped', gpsWatchdog: { status: 'ok' } })
  })
})
