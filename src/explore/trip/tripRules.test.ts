/*
 * Checks the rules of a run that need no server: which place is next, when one has arrived, what a
 * finish lacks, where one is on the line, and how all that is worded. The cases share one small
 * trip, built by normalizeTrip from the server's form, so that the defaults it fills in are tested
 * along with the rules. Its places lie on a line from 0 to 2000 m, and a position is written as
 * metres along it. Many cases come in pairs, one on each side of a limit.
 */
import { describe, expect, test } from 'vitest'
import { elapsedMs, forecastFinish, inFinishZone, progressOf } from './completion'
import { type ExploreTrip, normalizeTrip } from './exploreTrip'
import { locateOnLine, offRouteM, roadbookFollowKey, shouldReplan } from './routeLine'
import { approachOf, closedToday, nextTarget, startOf, targetsOf } from './targets'
import {
  boardGapLine,
  boardLine,
  checkinChip,
  formatClock,
  formatEta,
  formatKm,
  formatMeters,
  turnTitle,
} from './tripTexts'

/**
 * One metre in degrees of latitude. At the equator a degree of longitude is practically as long,
 * so the same factor serves for metres to the east.
 */
const M = 1 / 111_320
/** So many metres north of the equator's beginning. */
const at = (metres: number) => ({ lat: metres * M, lng: 0 })

/** A straight road north with a compulsory viewpoint, a turn, a fountain, an oasis with a task and the end. */
const trip = (changes: object = {}): ExploreTrip =>
  normalizeTrip({
    route_id: 'r',
    line: [0, 1000, 2000].map((metres) => [0, metres * M]),
    points: [
      { point_key: 'view', name: '观景台', checkin: 'required', along_m: 500, ...at(500), checkin_value: 10 },
      { point_key: 'turn', kind: 'turn', checkin: 'checkin', along_m: 700, ...at(700) },
      { point_key: 'water', name: '补水点', along_m: 800, ...at(800) },
      {
        point_key: 'oasis',
        name: '绿洲',
        checkin: 'checkin',
        along_m: 1200,
        ...at(1200),
        checkin_value: 5,
        task_value: 3,
        task: { name: '数胡杨', required: true },
      },
      { point_key: 'end', name: '终点', ...at(2000), along_m: 2000, radius_m: 30 },
    ],
    ...changes,
  })

/**
 * Both sets stand for points checked in as well as for tasks done, depending on the argument. That
 * the viewpoint has no task does no harm in the second role.
 */
const none = new Set<string>()
const all = new Set(['view', 'oasis'])

test('turns and places without a check-in are no targets', () => {
  // The turn is left out although it is marked as a check-in, because its kind decides. The
  // fountain and the end have no check-in.
  expect(targetsOf(trip()).map(({ pointKey }) => pointKey)).toEqual(['view', 'oasis'])
  // The place comes from the beginning of the line, but the name from the first point, which lies
  // 500 m farther on.
  expect(startOf(trip())).toEqual({ ...at(0), name: '观景台' })
  expect(startOf(trip({ line: [], points: [] }))).toBeNull()
})

// The viewpoint lies at 500 m and the oasis at 1200 m. After 700 m the first is 200 m behind and
// still counts, after 701 m no longer. Without a walked distance the position decides: at 900 m
// the oasis is 300 m away and the viewpoint 400 m.
test.each([
  ['what lies up to 200 m behind may still be next', none, 700, null, 'view'],
  ['what lies farther behind is passed', none, 701, null, 'oasis'],
  ['with everything behind, the nearest is left', none, 1900, at(1900), 'oasis'],
  ['without a walked distance the nearest counts', none, null, at(900), 'oasis'],
  ['without any position the first', none, null, null, 'view'],
  ['nothing is left', all, 0, at(0), undefined],
])('the next target: %s', (_, checked, walked, here, expected) => {
  expect(nextTarget(trip(), checked, walked, here)?.pointKey).toBe(expected)
})

// The viewpoint at 500 m sets no radius of its own, and the rows fit one of 60 m. At 559 m it is
// 59 m away and reached. A fix with an accuracy of 500 m adds 40 m, so 99 m is still an arrival,
// but 101 m is only near.
test.each([
  ['inside the radius', 559, null, none, 'arrived view'],
  ['a poor fix gets 40 m more', 599, 500, none, 'arrived view'],
  ['not 41', 601, 500, none, 'near view'],
  ['already checked in', 500, null, new Set(['view']), undefined],
  ['far from everything', 900, null, none, undefined],
])('an arrival: %s', (_, metres, accuracyM, checked, expected) => {
  // Takes simply the first target that isn't checked in, without nextTarget, so these cases don't
  // depend on its rules. With none left it is null.
  const [next = null] = targetsOf(trip()).filter(({ pointKey }) => !checked.has(pointKey))
  const found = approachOf({ trip: trip(), here: at(metres), accuracyM, checked, next })
  expect(found ? `${found.kind} ${found.point.pointKey}` : undefined).toBe(expected)
})

describe('the end of a run', () => {
  test('says what is missing, and what of it counts', () => {
    // The oasis is checked in without its task, which gives 5. The viewpoint's 10 and the task's 3
    // are missing, and together they make the full 18.
    const forecast = forecastFinish(trip(), new Set(['oasis']), none)
    expect(forecast.reasons).toEqual(['还有 1 个点没打，要求全部打', '观景台是必打卡', '绿洲的任务是必做'])
    expect(forecast.missing).toEqual([
      { pointKey: 'view', name: '观景台', value: 10, required: true, what: 'point' },
      { pointKey: 'oasis', name: '绿洲', value: 3, required: true, what: 'task' },
    ])
    expect(forecast).toMatchObject({ complete: false, score: 5, full: 18 })
    expect(forecastFinish(trip(), all, all)).toMatchObject({ complete: true, score: 18 })
  })

  test('follows the way in which the activity counts', () => {
    const counted = trip({ completion: { mode: 'count', required_count: 2, full_score: 100 } })
    expect(forecastFinish(counted, new Set(['view']), all).reasons[0]).toBe('只打了 1 个点，要打够 2 个')
    // The score is 10 + 5, as no task is done. The full score is the 100 that the activity sets,
    // not the sum of the values. requiredTotal counts the compulsory points, here the viewpoint,
    // and is not the required count of 2.
    expect(progressOf(counted, all, none)).toMatchObject({
      checked: 2,
      total: 2,
      requiredTotal: 1,
      score: 15,
      full: 100,
    })
    const rogaine = trip({ completion: { scoring_mode: 'rogaine' } })
    // In this way of scoring nothing is compulsory, so even a run without a single check-in is
    // complete.
    expect(forecastFinish(rogaine, none, none).complete).toBe(true)
  })

  // At 1941 m the end is 59 m away, outside its own radius of 30 m, and the finish opens all the
  // same. Elsewhere it takes both the check-ins and a full minute of standing still: with now at
  // 60,000 ms, 1000 makes 59 s and 0 makes 60 s.
  test.each([
    ['60 m before the last point', 1941, none, null, true],
    ['on the way', 1000, none, 0, false],
    ['with all compulsory points, still for 59 s', 1000, all, 1000, false],
    ['and for a minute', 1000, all, 0, true],
  ])('the finish opens %s: %s', (_, metres, checked, stillSince, expected) => {
    expect(inFinishZone({ trip: trip(), here: at(metres), checked, stillSince, now: 60_000 })).toBe(expected)
  })

  test('pauses are no running time', () => {
    // During a pause the clock stands at its beginning: 5000 less the 1000 of earlier pauses is
    // 4000, whatever now says.
    expect(elapsedMs({ startedAt: 0, pausedMs: 1000, pausedAt: 5000, now: 9000 })).toBe(4000)
    // A clock that was set back would give a negative time, which is cut to 0.
    expect(elapsedMs({ startedAt: 9000, pausedMs: 0, pausedAt: null, now: 0 })).toBe(0)
  })
})

test('a place beside the route is found on it', () => {
  const here = { lat: 1500 * M, lng: 150 * M }
  const { line } = trip()
  expect(locateOnLine(line, here)).toEqual({ alongM: expect.closeTo(1500, 3), offsetM: expect.closeTo(150, 3) })
  expect(offRouteM(line, here)).toBeCloseTo(150, 3)
  // At 99 m beside the line one still counts as on the route, so there is no distance to report.
  expect(offRouteM(line, { lat: 0, lng: 99 * M })).toBeNull()
  // A single point makes no stretch on which a place could be found.
  expect(locateOnLine([at(0)], here)).toBeNull()
})

// The viewpoint at 500 m stays on show until one is more than 15 m past it, so 515 m still gives
// it and 516 m the turn. Turns do appear here, though they are no targets. Beyond the last place
// the last one stays.
test.each([
  [null, null, 'view'],
  [0, 61, 'view'],
  [515, 0, 'view'],
  [516, 0, 'turn'],
  [5000, 0, 'end'],
])('after %s m, %s m off, the roadbook shows %s', (walked, offset, expected) => {
  expect(roadbookFollowKey(trip().points, walked, offset)).toBe(expected)
})

test('a planned way holds until an end has moved 200 m', () => {
  const plan = { from: at(0), to: at(5000) }
  expect([shouldReplan(null, at(0), at(0)), shouldReplan(plan, at(199), at(5000))]).toEqual([true, false])
  // Either end is enough by itself: first the beginning has moved 201 m, then the destination.
  expect([shouldReplan(plan, at(201), at(5000)), shouldReplan(plan, at(0), at(5201))]).toEqual([true, true])
})

test.each([
  ['周日闭馆', true],
  ['礼拜天休息', true],
  ['周一至周日不开放', true],
  ['周一闭馆', false],
  ['周日开放', false],
])('on a Sunday "%s" closes: %s', (closedText, expected) => {
  // This day is a Sunday. It is made in local time, so it stays one in any time zone. A range that
  // includes the day closes it too, but naming the day isn't enough: the text must also speak of
  // closing.
  expect(closedToday([{ closedText }], new Date(2026, 4, 3))).toHaveLength(expected ? 1 : 0)
})

test('texts of a run', () => {
  expect([formatClock(3_599_999), formatClock(Number.NaN), formatKm(null), formatKm(12_345)]).toEqual([
    '0:59:59',
    '0:00:00',
    '—',
    '12.3',
  ])
  // 20 s would round to no minutes and are raised to one. 3599 s round to 60 minutes and so read
  // as a full hour.
  expect([formatMeters(994), formatMeters(1000), formatEta(20), formatEta(3599), formatEta(5400)]).toEqual([
    '990 m',
    '1.0 km',
    '约 1 分钟',
    '约 1 小时',
    '约 1 小时 30 分钟',
  ])
  // A name of nothing but spaces counts as none, so the title is made from the move and the road.
  expect(turnTitle({ name: ' ', move: 'left', road: '环湖路' })).toBe('左转进入 环湖路')
  expect(checkinChip({ checkin: 'checkin', radiusM: 60, manualAllowed: true })).toBe('室内 · 60 米内或手动打卡')
})

// A gap of 201 m is rounded up to 0.3 km, and one of 0 still asks for 0.1 km, since drawing level
// is not overtaking.
test.each([
  [{ distanceRank: 1, gapToNextM: 300 }, '本周第一'],
  [{ distanceRank: 3, gapToNextM: 0 }, '再走 0.1 km 超过第 2 名'],
  [{ distanceRank: 3, gapToNextM: 201 }, '再走 0.3 km 超过第 2 名'],
  [{ distanceRank: 3, gapToNextM: null }, ''],
])('the gap on the board: %j is "%s"', (board, expected) => {
  expect(boardGapLine(board)).toBe(expected)
  expect(boardLine({ city: '敦煌', distanceRank: 3, distanceRankBefore: 5 })).toBe('本周敦煌里程榜第 3（↑2）')
})
