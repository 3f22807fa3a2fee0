/*
 * Runs made-up drives through the matcher and checks which fix passes which waypoint, then
 * compares the map lookup beneath it with plain distance checks. Boxes and fixes of the drives lie
 * on one meridian, so a position is simply metres north of the equator. Each result feeds the next
 * call, and the outcome shrinks to pairs of sample index and box index, both from zero. The
 * odometer stands still during a drive.
 */
import { expect, test } from 'vitest'
import type { RoadbookItem } from '@/events/roadbook/roadbookDocument'
import { box } from '../../../test/roadbookBoxes'
import { distanceMeters } from '../geodesy'
import {
  advanceWaypointValidation,
  buildWaypointGeometry,
  INITIAL_WAYPOINT_VALIDATION,
  type MatcherResult,
  type MatcherSample,
} from './waypointMatcher'
import { waypointsAround } from './waypointPlaces'

const METRES_PER_DEGREE = 111_194.93
const at = (metres: number, second: number, accuracyM: number | null = 5): MatcherSample => ({
  lat: metres / METRES_PER_DEGREE,
  lng: 0,
  accuracyM,
  deviceTime: 1_000_000 + second * 1000,
})
/**
 * Position on the ground and place in the roadbook are set apart, so boxes can share a spot yet
 * lie kilometres apart on the way.
 */
const waypoint = (metres: number, distanceM: number, kind = 'wpc', matchRadiusM: number | null = 50) =>
  box({ seqNo: metres + 1, openrallyType: kind, lat: metres / METRES_PER_DEGREE, lng: 0, distanceM, matchRadiusM })

/** Hands the samples to the matcher one after another, as a drive does. */
function drive(items: RoadbookItem[], travelledM: number | null, samples: MatcherSample[]): MatcherResult[] {
  const geometry = buildWaypointGeometry(items)
  const passedItemIds: string[] = []
  let state = INITIAL_WAYPOINT_VALIDATION
  let lastPassDeviceTime: number | null = null
  return samples.map((sample) => {
    const run = { items, geometry, passedItemIds, travelledM, state, sample, lastPassDeviceTime }
    const result = advanceWaypointValidation(run)
    state = result.state
    // Without the key in this list the same box would collect hits again and pass twice.
    if (result.passed) {
      passedItemIds.push(result.passed.itemId)
      lastPassDeviceTime = result.passed.deviceTime
    }
    return result
  })
}

/** Which sample passed which box. */
const passesOf = (results: MatcherResult[]) =>
  results.flatMap(({ passed }, sample) => (passed ? [[sample, passed.index]] : []))

const every = (seconds: number, count: number, metres = 0, accuracyM: number | null = 5) =>
  Array.from({ length: count }, (_, index) => at(metres, index * seconds, accuracyM))

const here = [waypoint(0, 1000)]
/** 3 km further on in the roadbook, with the odometer at 12 km. */
const far = [waypoint(0, 15_000)]

// At 12 km the tolerance is 500 + 12 × 20 = 740 m, so a gap of 3 km makes a box far. At two fixes
// a second its sixth hit comes after 2.5 s, but the four seconds are full only at sample 8. After
// the silence, samples 1 to 5 settle the receiver; hits count from sample 5, and the sixth is
// sample 10.
test.each([
  ['the third hit', here, 1000, every(1, 4), [[2, 0]]],
  ['the second after a second and a half', here, 1000, every(1.5, 3), [[1, 0]]],
  ['leaving after one hit', here, 1000, [at(40, 0), at(120, 1)], [[1, 0]]],
  ['nothing without a radius', [waypoint(0, 1000, 'wpc', null)], 1000, every(1, 9), []],
  ['a far one after six hits and four seconds', far, 12_000, every(0.5, 12), [[8, 0]]],
  ['no far one by coarse fixes', far, 12_000, every(1, 12, 0, 30), []],
  ['a far one without an odometer', far, null, every(1, 4), [[2, 0]]],
  [
    'a far one after a silence only when the receiver has settled',
    far,
    12_000,
    [at(5000, 0), ...every(1, 12).map((sample) => ({ ...sample, deviceTime: sample.deviceTime + 6000 }))],
    [[10, 0]],
  ],
])('a waypoint passes: %s', (_, items, travelledM, samples, passes) => {
  expect(passesOf(drive(items, travelledM, samples))).toEqual(passes)
})

// Gaps of 300 m and 100 m are both within tolerance, so the smaller wins. The other starts
// counting only at sample 3.
test('of two waypoints at one place the one that the odometer expects comes first', () => {
  const items = [waypoint(0, 10_000), waypoint(10, 10_400)]
  expect(passesOf(drive(items, 10_300, every(1, 6)))).toEqual([
    [2, 1],
    [5, 0],
  ])
})

test('fixes that are too coarse or too old change nothing', () => {
  const [coarse] = drive(here, 1000, [at(0, 0, 51)])
  expect(coarse).toEqual({ state: INITIAL_WAYPOINT_VALIDATION, passed: null, rejectedReason: 'accuracy' })
  // The last fix bears the same time as the pass, and equal counts as stale.
  const [, , passed, again] = drive(here, 1000, [...every(1, 3), at(0, 2)])
  expect(passed?.passed?.distanceM).toBeCloseTo(0)
  expect(again?.rejectedReason).toBe('stale_time')
})

// Sixty seconds would be ample for a far waypoint, so only the rule for short distances holds the
// finish back.
test('a car that waits for its start is not at the finish, though both stand at one place', () => {
  const items = [waypoint(0, 0, 'dss'), waypoint(20, 19_000, 'ass')]
  expect(passesOf(drive(items, 0, every(1, 60)))).toEqual([[2, 0]])
  expect(passesOf(drive(items, 19_050, every(1, 3)))).toEqual([[2, 1]])
})

test('a stage of any shape finds the same waypoints as a look at each of them', () => {
  let seed = 7
  const random = () => {
    seed = (seed * 16_807) % 2_147_483_647
    return seed / 2_147_483_647
  }
  // The second group lies beside the date line and on both sides of the equator, where cell
  // numbers turn negative.
  const places = [
    ...Array.from({ length: 300 }, () => ({ lat: 40 + random() / 10, lng: 94 + random() / 10 })),
    ...Array.from({ length: 20 }, () => ({ lat: -0.05 + random() / 10, lng: -179.95 - random() / 20 })),
  ]
  const items = places.map((place, index) =>
    box({
      ...place,
      seqNo: index,
      openrallyType: 'wpc',
      matchRadiusM: index % 50 === 0 ? 40_000 : 20 + 900 * random(),
    }),
  )
  for (const place of places) {
    const near = { lat: place.lat + (random() - 0.5) / 100, lng: place.lng + (random() - 0.5) / 100 }
    const inside = items.flatMap((item, index) =>
      distanceMeters(item, near) <= (item.matchRadiusM ?? 0) ? [index] : [],
    )
    // The lookup may return circles that miss the place, and puts the widest last, hence the
    // filter and the sort.
    const found = waypointsAround(items, near).filter((one) => distanceMeters(one, near) <= one.radiusM)
    expect(found.map(({ index }) => index).sort((a, b) => a - b)).toEqual(inside)
  }
})
