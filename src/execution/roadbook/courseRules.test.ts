/*
 * Checks the rules that follow a car along a stage: which box it has reached, where the stage
 * ends, when the arrow to a waypoint is withheld and which speed limit holds. Small lists of boxes
 * go straight into the functions, with time, position and distance passed in as plain numbers, so
 * no clock or receiver is needed. Results are cached by list, so a case that needs other boxes
 * builds a new list instead of changing one.
 */
import { expect, test } from 'vitest'
import { box } from '../../../test/roadbookBoxes'
import { describeStandstill, roadbookIndexAtDistance } from './boxAtDistance'
import { detectFinishZone, isFinishReached, isRoadbookEnd, nextStillSince, resolveFinish } from './finish'
import { resolveWaypointNavigation } from './navigation'
import {
  buildSpeedZoneRangeIndexes,
  isContinuousNavigationTarget,
  isOverSpeedLimit,
  resolveEffectiveSpeedLimit,
} from './speedZones'

const METRES_PER_DEGREE = 111_194.93
/**
 * Places lie on one meridian, so that a distance in metres is a plain difference in latitude and
 * the bearing from north(0) is due north.
 */
const north = (metres: number) => ({ lat: metres / METRES_PER_DEGREE, lng: 0 })

/** Boxes that are nothing but these codes, each with the limit after a colon. */
const codes = (...kinds: string[]) =>
  kinds.map((kind, index) => {
    // 'dz:50' gives the icon dz with a limit of 50; 'dz' alone leaves the limit undefined and the
    // rule parameters empty.
    const [icon_code, limit] = kind.split(':')
    return box({ seqNo: index + 1, symbols: [{ icon_code, rule_params: limit ? { speed_limit_kph: +limit } : {} }] })
  })

test('the box at a distance', () => {
  const items = [0, 1200, 2500, 4000].map((distanceM) => box({ distanceM }))
  // A box counts from its exact distance on: 2499 m is still box 1, 2500 m is box 2. A negative
  // distance and NaN both give the first box.
  const at = [2499, 2500, 99_999, -5, Number.NaN].map((metres) => roadbookIndexAtDistance(items, metres))
  expect(at).toEqual([1, 2, 3, 0, 0])
  // The box without a distance counts as infinitely far, and so does the one after it, so even
  // 9000 m stays at box 0.
  const gap = [0, null, 2500].map((distanceM) => box({ distanceM }))
  expect(roadbookIndexAtDistance(gap, 9000)).toBe(0)
  // The marks only rise: 900 after 1200 counts as 1200. At 1100 m box 2 is therefore not reached
  // yet, and at 1200 m boxes 1 and 2 are reached together.
  const back = [0, 1200, 900, 1500].map((distanceM) => box({ distanceM }))
  expect([1100, 1200, 1500].map((metres) => roadbookIndexAtDistance(back, metres))).toEqual([0, 2, 3])
  expect(roadbookIndexAtDistance([], 10)).toBe(0)
})

test('a box without a distance, at which the roadbook will stand still, is named before the start', () => {
  const boxes = (...distances: (number | null)[]) =>
    distances.map((distanceM, index) => box({ distanceM, seqNo: index + 1 }))
  // The first box is reached anyway, so its missing distance stops nothing.
  expect(describeStandstill(boxes(null, 1200, 2500))).toBeNull()
  expect(describeStandstill(boxes(0, 1200, null, 4000, null))?.label).toBe('第 3 格没有里程')
})

test('the finish is the first box that says so; the last one only where that is asked for', () => {
  const items = [box(), box({ symbols: [{ rule_params: { waypoint_type: 'Stage-Finish' } }] }), box()]
  expect(resolveFinish(items)).toEqual({ kind: 'ass', index: 1 })
  expect(isFinishReached({ items, passedIndex: 1 })).toBe(true)
  expect(isRoadbookEnd({ items, index: 1 })).toBe(false)
  const open = [box(), box()]
  expect(resolveFinish(open).kind).toBe('missing')
  expect(resolveFinish(open, { allowLastItemFallback: true })).toEqual({ kind: 'last_item_fallback', index: 1 })
  expect(resolveFinish([], { allowLastItemFallback: true }).kind).toBe('missing')
})

/**
 * With the last waypoint not passed, the rule for a standing car can't answer, which leaves the
 * distance to the finish to decide.
 */
const atFinish = { lastWaypointPassed: false, stillSince: null, now: 0 }

// For a finish at 30,000 m the offer starts at the larger of 28,500 and 15,000 m travelled. The
// last row has driven far enough but is one metre outside the radius of 300.
test.each([
  [250, 28_400, null],
  [250, 28_500, 'near_finish'],
  [301, 30_000, null],
])('%d m from the finish after %d m: %s', (away, travelledM, reason) => {
  const items = [box(), box({ openrallyType: 'ass', distanceM: 30_000, ...north(0) })]
  expect(detectFinishZone({ ...atFinish, items, point: north(away), travelledM })).toBe(reason)
})

test('a short stage that ends where it starts offers its finish on the way back', () => {
  const items = [box(), box({ openrallyType: 'ass', distanceM: 1200, ...north(0) })]
  // 1200 - 1500 is negative, so half of the way, 600 m, decides: at 0 and 500 m the car is at the
  // finish but gets no offer.
  const at = (travelledM: number) => detectFinishZone({ ...atFinish, items, point: north(0), travelledM })
  expect([at(0), at(500), at(1000)]).toEqual([null, null, 'near_finish'])
})

test('a car that stands for a minute after the last waypoint has finished', () => {
  const speeds = [2, 2.5, null, 1]
  // The unknown speed in the third second keeps the start time, so the car still counts as
  // standing since 0.
  const since = speeds.reduce<number | null>(
    (since, speed, second) => nextStillSince(since, speed, second * 1000),
    null,
  )
  expect(since).toBe(0)
  // Exactly 3 km/h is already moving.
  expect(nextStillSince(since, 3, 5000)).toBeNull()
  const standing = { items: [box()], point: null, travelledM: 0, lastWaypointPassed: true, stillSince: 0 }
  expect(detectFinishZone({ ...standing, now: 59_999 })).toBeNull()
  expect(detectFinishZone({ ...standing, now: 60_000 })).toBe('stopped_after_last_waypoint')
})

test.each([
  ['radius', true, 700, null],
  ['radius', true, 900, 'outside_radius'],
  ['always', true, 900, 'outside_radius'],
  ['never', true, 10, 'mode_never'],
  ['previous_waypoint', false, 10, 'waiting_previous_waypoint'],
  ['previous_waypoint', true, 900, 'outside_radius'],
])('the arrow in mode "%s", previous waypoint passed %s, %d m away: %s', (mode, previous, away, reason) => {
  const waypoint = box({ ...north(away), symbols: [{ rule_params: { opening_radius_mode: mode } }] })
  // A bearing of 0 less a heading of 350 is -350, which has to come out as 10 degrees to the
  // right.
  const asked = { waypoint, fix: { ...north(0), headingDeg: 350 }, previousWaypointPassed: previous }
  const navigation = resolveWaypointNavigation({ ...asked, continuousIntervalTarget: false })
  expect(navigation?.withheldReason).toBe(reason)
  expect(navigation?.relativeBearingDeg).toBeCloseTo(10)
  // The end of an open zone overrides every reason in the table, 'never' included.
  expect(resolveWaypointNavigation({ ...asked, continuousIntervalTarget: true })?.showArrow).toBe(true)
})

/**
 * The neutralisation at boxes 3 to 5 lies inside the speed zone of boxes 0 to 8. Once it ends at
 * box 5, the outer limit of 50 holds again; at box 8 the car is already outside.
 */
const zones = codes('dz:50', 'x', 'x', 'dn:30', 'x', 'fn', 'x', 'x', 'fz')

test.each([
  [2, 80, { limitKph: 50, inZone: true, zoneLabel: 'DZ' }],
  [4, 80, { limitKph: 30, inZone: true, zoneLabel: 'DN' }],
  [5, 80, { limitKph: 50, inZone: true, zoneLabel: 'DZ' }],
  [8, 80, { limitKph: 80, inZone: false, zoneLabel: null }],
  [2, 40, { limitKph: 40, inZone: true, zoneLabel: 'DZ' }],
  [8, null, { limitKph: null, inZone: false, zoneLabel: null }],
])('the limit at box %d of a stage with %s km/h', (currentIndex, stageMaxKph, limit) => {
  expect(resolveEffectiveSpeedLimit({ items: zones, currentIndex, stageMaxKph })).toEqual(limit)
})

test('a neutralisation without a limit is a zone, and is not framed', () => {
  const items = codes('dn', 'x', 'fn', 'dz:50', 'fz')
  // An open zone without a limit is still reported as a zone, so inZone can be true while limitKph
  // is null.
  expect(resolveEffectiveSpeedLimit({ items, currentIndex: 1, stageMaxKph: null })).toEqual({
    limitKph: null,
    inZone: true,
    zoneLabel: 'DN',
  })
  // The frame includes the closing box 4, although the limit no longer holds there.
  expect([...buildSpeedZoneRangeIndexes(items)]).toEqual([3, 4])
  expect([isOverSpeedLimit(50, 50), isOverSpeedLimit(50.1, 50), isOverSpeedLimit(90, null)]).toEqual([
    false,
    true,
    false,
  ])
})

test('the end of the zone that the car is in is shown all the way', () => {
  const items = codes('dz:50', 'x', 'fz', 'da', 'x', 'fa')
  // The target must be the very object from the list, since its position is looked up by identity.
  const isShown = (currentIndex: number, target: number) =>
    isContinuousNavigationTarget({ items, currentIndex, target: items[target] as (typeof items)[0] })
  // At its own closing box a speed zone has ended, but an average-speed zone still counts as open;
  // from box 2 the latter hasn't begun.
  expect([isShown(1, 2), isShown(2, 2), isShown(4, 5), isShown(5, 5), isShown(2, 5)]).toEqual([
    true,
    false,
    true,
    true,
    false,
  ])
})
