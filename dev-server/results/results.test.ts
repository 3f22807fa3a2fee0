/*
 * Checks results mostly from outside: a test changes the server's state directly, by storing
 * tracks, moving starts or releasing a stage, and then reads the answers over HTTP. The tests of
 * fixed starts call startOfDrive itself with made-up points. A stage's result shows only after its
 * release, so the tests that read one release the stage first. Later changes to a track or the
 * schedule show in the next answer without another release.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { devServer } from '../../test/devServer'
import { plannedStartOf, startOfDrive } from '../events/plannedStarts'
import { boxesOf } from '../events/roadbooks'
import { stagesOf } from '../events/stages'
import type { StoredPoint } from '../tracks/tracks'

const { state, url } = devServer()
const STAGE = 'stage-yadan-1'

// The tests share one server, reuse the id track-1 and release the same stage, so each needs a
// fresh state.
beforeEach(() => state.reset())

interface Result {
  elapsed_ms: number
  penalty_ms: number
  final_result_ms: number
}

/** What these tests read of the answers. */
interface Body {
  result: Result
  penalties: { penalty_ms: number; revoked: boolean }[]
  adjustments: { delta_ms: number }[]
  system_penalty_ms: number
  manual_penalty_ms: number
  rows: { is_me: boolean; result: Result; gap_to_leader_ms: number }[]
  stages: { state: string }[]
  events: { event_id: string; stages: { state: string }[] }[]
  node_passes: { pass_time_ms: number }[]
}

/**
 * Signs in by phone for each call. The default has to be the phone of user-linyuan, since newTrack
 * stores its tracks under that user. The body is cast without a check, so a refusal also comes
 * back typed as Body.
 */
async function get(path: string, phone = '13800000001') {
  const account = state.accounts.find(phone)
  const token = account && state.accounts.issueTokens(account).access_token
  const answer = await fetch(`${url}/api/v1/mobile${path}`, { headers: { authorization: `Bearer ${token}` } })
  return { status: answer.status, body: (await answer.json()) as Body }
}

const sum = (values: number[]) => values.reduce((total, value) => total + value, 0)

test('times, penalties, rulings and gaps of a published stage add up', async () => {
  expect((await get(`/events/event-yadan/results/me/stages/${STAGE}`)).status).toBe(404)
  state.results.release(STAGE, 'preliminary')

  const { body: detail } = await get(`/events/event-yadan/results/me/stages/${STAGE}`)
  const { elapsed_ms, penalty_ms, final_result_ms } = detail.result
  // A revoked penalty stays in the list with its milliseconds but must not count in the sum.
  expect(sum(detail.penalties.map((one) => (one.revoked ? 0 : one.penalty_ms)))).toBe(detail.system_penalty_ms)
  expect(sum(detail.adjustments.map((one) => one.delta_ms))).toBe(detail.manual_penalty_ms)
  expect(penalty_ms).toBe(detail.system_penalty_ms + detail.manual_penalty_ms)
  expect(final_result_ms).toBe(elapsed_ms + penalty_ms)

  const { body: board } = await get(`/events/event-yadan/results/standings?group_id=group-car&stage_id=${STAGE}`)
  const mine = board.rows.find((row) => row.is_me)
  // The car group takes every crew, so all 300 of the demo event have a row.
  expect(board.rows).toHaveLength(300)
  expect(mine?.result).toEqual(detail.result)
  expect(mine?.gap_to_leader_ms).toBe(final_result_ms - (board.rows[0]?.result.final_result_ms ?? 0))
})

const newTrack = (id: string, continuesTrackId: string | null = null) => ({
  id,
  continuesTrackId,
  userId: 'user-linyuan',
  eventId: 'event-yadan',
  deviceId: 'dev',
  sourceMode: 'nmea_direct',
  stageId: STAGE,
  roadbookVersionId: null,
  title: null,
})

test('a drive is judged by its track: a missed waypoint, and too fast in a zone', async () => {
  const boxes = boxesOf('event-yadan', STAGE)
  const missed = boxes.findIndex((box) => box.waypoint?.code === 'wpp')
  const track = state.tracks.create(newTrack('track-1'))
  // One point a minute, one for each box, save the missed waypoint and its two neighbours: with
  // missed at 5, the indexes 4, 5 and 6 are left out. Times and sequence numbers keep the gap.
  // Only index 10 is fast.
  const points = boxes.flatMap(({ point: [lat, lng] }, index) =>
    Math.abs(index - missed) < 2
      ? []
      : [
          {
            sequence_no: index + 1,
            device_time: 1_770_000_000_000 + index * 60_000,
            lat,
            lng,
            speed: index === 10 ? 20 : 8,
            provider: 'gps',
            source: 'system_location',
          },
        ],
  )
  state.tracks.store(track, points)
  track.finished = true
  expect((await get('/events/event-yadan/results/me')).body.stages[0]).toMatchObject({ state: 'unpublished' })

  state.results.release(STAGE, 'final')
  const { body: detail } = await get(`/events/event-yadan/results/me/stages/${STAGE}`)
  // The first box is passed at minute 0 and the last at minute length - 1, so the gap in the
  // middle costs no time.
  expect(detail.result).toMatchObject({ elapsed_ms: (boxes.length - 1) * 60_000 })
  // Matching an array also compares its length, so a third penalty would fail here.
  expect(detail.penalties).toMatchObject([
    { title: '限速区超速', penalty_ms: 44_000 },
    { title: '漏过航点 · 精确航点', penalty_ms: 120_000 },
  ])

  // The organiser ends the drive after the first kilometres: no rank, and nothing missed of what was still to come.
  track.points = track.points.slice(0, 4)
  expect((await get(`/events/event-yadan/results/me/stages/${STAGE}`)).body).toMatchObject({
    result: { result_status: 'dnf', status_reason: '没有到达终点', final_result_ms: null },
    penalties: [],
  })

  // The same for who gives up.
  track.finishNote = { early: true, reason: '车辆故障' }
  // Both groups drive this stage, so there are two records, and a dnf has no rank in either.
  expect((await get(`/events/event-yadan/results/me/stages/${STAGE}`)).body).toMatchObject({
    result: { result_status: 'dnf', status_reason: '提前结束：车辆故障', final_result_ms: null },
    group_ranks: [{ rank: null }, { rank: null }],
    finished_at: null,
    penalties: [],
  })
})

test('who changes phones on the way and waits behind the finish has missed nothing and lost no time', async () => {
  const boxes = boxesOf('event-yadan', STAGE)
  // The place trembles by two metres on arrival, and by less later.
  const drive = [...boxes, ...boxes.slice(-1)].map(({ point: [lat, lng] }, index) => ({
    sequence_no: index + 1,
    device_time: 1_770_000_000_000 + index * 60_000,
    lat: index === boxes.length - 1 ? lat + 0.00002 : lat,
    lng,
    speed: 8,
    provider: 'gps',
    source: 'system_location',
  }))
  const first = state.tracks.create(newTrack('track-1'))
  const second = state.tracks.create(newTrack('track-2', first.id))
  // The slices overlap: the points at indexes 20 and 21 are in both tracks, as when two phones
  // record for a while side by side. Neither the overlap nor the change may cost time or a
  // waypoint.
  state.tracks.store(first, drive.slice(0, 22))
  state.tracks.store(second, drive.slice(20))
  for (const track of [first, second]) track.finished = true
  state.results.release(STAGE, 'final')
  const { body } = await get(`/events/event-yadan/results/me/stages/${STAGE}`)
  // The finish is reached at minute length - 1 and the last point comes a minute later, so
  // counting to the end of the track would give one minute too many.
  expect(body).toMatchObject({ result: { elapsed_ms: (boxes.length - 1) * 60_000 }, penalties: [] })
})

const MINUTE_MS = 60_000
const boxes = boxesOf('event-yadan', STAGE)

/** A car that stands at the start and leaves it, in minutes from a moment on, and is at the finish 16 minutes later. */
const driveOf = (from: number, { arrives = 0, leaves }: { arrives?: number; leaves: number }): StoredPoint[] =>
  [
    ...Array.from({ length: leaves - arrives + 1 }, (_, index) => ({ box: 0, minute: arrives + index })),
    { box: 1, minute: leaves + 1 },
    { box: 20, minute: leaves + 8 },
    { box: boxes.length - 1, minute: leaves + 16 },
  ].map(({ box, minute }, index) => {
    // With leaves 6 there are seven points at the start, for minutes 0 to 6, then box 1 at minute
    // 7, box 20 at 14 and the finish at 22.
    const [lat, lng] = boxes[box]?.point ?? [0, 0]
    const at = { sequence_no: index + 1, device_time: from + minute * MINUTE_MS, lat, lng }
    return { ...at, provider: 'gps', source: 'system_location' }
  })

// The schedule says minute 5. A car still standing there then is timed from 5 although it leaves
// at 6; one that leaves at 3, or arrives at 6 and leaves at 8, is timed from when it leaves.
test.each([
  ['waits for its time', { leaves: 6 }, 5],
  ['leaves before its time', { leaves: 3 }, 3],
  ['comes after its time', { arrives: 6, leaves: 8 }, 8],
])('a fixed start by the schedule, for a car that %s', (_, car, minute) => {
  const from = Date.now() + MINUTE_MS
  state.events.moveStart(STAGE, from + 5 * MINUTE_MS)
  const event = state.events.get('event-yadan')
  const start = event && startOfDrive(state, { userId: 'user-linyuan', stageId: STAGE }, event, driveOf(from, car))
  expect(start).toEqual({ at: from + minute * MINUTE_MS, isPlanned: minute === 5 })
})

test('who gives up and goes back to the start has left it once', () => {
  const from = Date.now()
  const [atStart] = driveOf(from, { leaves: 0 })
  // Cuts off the finish, so the car leaves at minute 3, turns back and stands at the start again
  // at minute 30. That return must not replace the first start.
  const points = driveOf(from, { leaves: 3 }).slice(0, -1)
  const back = atStart ? [{ ...atStart, device_time: from + 30 * MINUTE_MS }] : []
  const event = state.events.get('event-yadan')
  const start = event && startOfDrive(state, { userId: 'user-linyuan', stageId: STAGE }, event, [...points, ...back])
  expect(start?.at).toBe(from + 3 * MINUTE_MS)
})

test.each([
  ['is back before it', { arrives: 40, leaves: 50 }, 45],
  ['comes back too late', { arrives: 47, leaves: 50 }, 50],
])('a start that is put off, for a car that leaves meanwhile and %s', (_, car, minute) => {
  const from = Date.now() + MINUTE_MS
  state.events.moveStart(STAGE, from + 45 * MINUTE_MS)
  const event = state.events.get('event-yadan')
  const [atStart] = driveOf(from, { leaves: 1 })
  // At minute 10 the car is 0.01 degrees of latitude away, about 1.1 km. It has thus left the
  // start once, which must not count: the start is put off to minute 45, and what matters is
  // whether the car is back by then.
  const elsewhere = atStart && { ...atStart, device_time: from + 10 * MINUTE_MS, lat: atStart.lat - 0.01 }
  const points = [atStart, elsewhere, ...driveOf(from, car)].filter((point) => point !== undefined)
  const start = event && startOfDrive(state, { userId: 'user-linyuan', stageId: STAGE }, event, points)
  expect(start).toEqual({ at: from + minute * MINUTE_MS, isPlanned: minute === 45 })
})

test('the first drive of the demo lasts as long as it lasted, whatever becomes of the schedule after it', async () => {
  // Only Date is faked, as the requests over HTTP still need real timers.
  vi.useFakeTimers({ toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  const track = state.tracks.create(newTrack('track-1'))
  const from = Date.now()
  state.tracks.store(track, driveOf(from, { leaves: 1 }))
  track.finished = true
  vi.setSystemTime(from + 20 * MINUTE_MS)
  state.results.release(STAGE, 'final')
  const detail = async () => (await get(`/events/event-yadan/results/me/stages/${STAGE}`)).body
  const elapsed = async () => (await detail()).result.elapsed_ms
  expect(await elapsed()).toBe(16 * MINUTE_MS)
  expect((await detail()).node_passes[0]?.pass_time_ms).toBe(from + MINUTE_MS)
  // This puts the start at minute 10, in the middle of a drive from minute 1 to 17. The elapsed
  // time must stay at 16 minutes and not shrink to the 7 after the new start.
  state.events.moveStart(STAGE, Date.now() - 10 * MINUTE_MS)
  expect(await elapsed()).toBe(16 * MINUTE_MS)
})

test('who signs up has no result and no rank before the first drive', async () => {
  const { phone, id } = state.accounts.signUp('13812345678')
  state.results.release(STAGE, 'final')
  const results = async () => (await get('/events/event-yadan/results/me', phone)).body.stages[0]
  // The release comes before any drive, which makes the state not_participated instead of
  // unpublished. The empty object only asks for a second group record, whatever it holds.
  expect(await results()).toMatchObject({ state: 'not_participated', result: null, group_ranks: [{ rank: null }, {}] })
  expect((await get('/results/overview', phone)).body.events).toEqual([])
  expect((await get(`/events/event-yadan/results/me/stages/${STAGE}`, phone)).status).toBe(404)

  const track = state.tracks.create({ ...newTrack('track-1'), userId: id })
  state.tracks.store(track, driveOf(Date.now(), { leaves: 1 }))
  track.finished = true
  // The stage is already out, so the finished track counts without another release.
  expect(await results()).toMatchObject({ state: 'published', result: { elapsed_ms: 16 * MINUTE_MS } })
})

test('whoever tries the demo starts when the desk says so, and has missed nothing before', async () => {
  const inAMinute = Date.now() + 60_000
  state.events.moveStart(STAGE, inAMinute)
  const account = state.accounts.find('13800000002')
  const event = state.events.get('event-yadan')
  const stage = event && stagesOf(event).find(({ id }) => id === STAGE)
  // A missing account, event or stage makes the chain undefined, which fails here too.
  expect(account && event && stage && plannedStartOf(state, account.id, event, stage)).toBe(inAMinute)
  const { body } = await get('/events/event-yadan/results/me')
  // Nothing is released yet, so a crew that has not driven reads unpublished, not
  // not_participated.
  expect(body.stages.map((one) => one.state)).toEqual(['unpublished', 'unpublished', 'unpublished', 'unpublished'])

  state.results.release(STAGE, 'final')
  const { body: archive } = await get('/results/overview')
  const shown = archive.events.find((one) => one.event_id === 'event-yadan')
  expect(shown?.stages.map((one) => one.state)).toEqual(['published', 'unpublished', 'unpublished', 'unpublished'])
})
