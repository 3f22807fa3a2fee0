/*
 * Feeds made-up fixes through `stepTrip` and checks the distances, pauses, calibration and speeds
 * that come out. `drive` hands the trip from one fix to the next and sums the calibrated steps;
 * its result goes into a further drive, so a test can change direction or pause in between.
 */
import { expect, test } from 'vitest'
import { partialDistanceM, totalDistanceM } from '@/execution/odometer'
import {
  averageSpeedKmh,
  calibrationFactor,
  INITIAL_TRIPMASTER,
  movingMs,
  restartTrip,
  speedKmh,
  stepTrip,
  type TripmasterState,
  togglePause,
} from './tripmaster'

const METRES_PER_DEGREE = 111_194.9

/** Drives north in steps of so many metres, one each ten seconds. */
function drive(trip: TripmasterState, fromM: number, ...steps: number[]) {
  let metres = fromM
  let moved = 0
  // The leading 0 sends a fix at the starting point, from which the first step is measured.
  for (const step of [0, ...steps]) {
    metres += step
    // A metre takes 1000 ms, so the clock follows from the position: 700 m is 700,000 ms.
    const time = metres * 1000
    const sample = { lat: 40 + metres / METRES_PER_DEGREE, lng: 93, accuracyM: 4, speedMps: 10, deviceTime: time }
    const next = stepTrip(trip, sample, time)
    trip = next.trip
    moved += next.movedM
  }
  return { trip, moved }
}

test('a drive with a calibration, a wrong turn and a pause', () => {
  let { trip } = drive({ ...INITIAL_TRIPMASTER, factor: 1.05 }, 0, 100, 200)
  expect(totalDistanceM(trip.odometer)).toBeCloseTo(315, 0)
  // 400 m × 1.05 = 420 come off the 315, which leaves −105, while `drivenM` grows to 735.
  trip = drive({ ...trip, direction: -1 }, 300, 400).trip
  expect(partialDistanceM(trip.odometer)).toBeCloseTo(-105, 0)
  expect(trip.drivenM).toBeCloseTo(735, 0)

  const paused = drive(togglePause(trip, 700_000), 700, 300)
  expect(paused.moved).toBeCloseTo(315, 0)
  expect(paused.trip.drivenM).toBe(trip.drivenM)
  const resumed = drive(togglePause(paused.trip, 1_000_000), 1000, 100).trip
  expect(resumed.drivenM).toBeCloseTo(840, 0)
  // 1,100,000 ms since the start at 0, less the pause from 700,000 to 1,000,000.
  expect(movingMs(resumed, 1_100_000)).toBe(800_000)
})

test('a fix from the future holds nothing up', () => {
  const { trip } = drive(INITIAL_TRIPMASTER, 0, 100)
  const astray = { lat: 40.001, lng: 93, accuracyM: 4, speedMps: 10, deviceTime: 1e12 }
  // The jump to 200 m must add nothing; the two steps after it count in full.
  expect(drive(stepTrip(trip, astray, 0).trip, 200, 100, 100).moved).toBeCloseTo(200, 0)
})

test('a restart keeps calibration, direction and pause, and waits for the next fix', () => {
  const driven = drive({ ...INITIAL_TRIPMASTER, factor: 1.1, direction: -1 }, 0, 500).trip
  const restarted = restartTrip(togglePause(driven, 500_000))
  expect(restarted).toEqual({
    ...INITIAL_TRIPMASTER,
    factor: 1.1,
    direction: -1,
    paused: true,
    pausedAt: 500_000,
  })
  // What was paused before the start is no part of the trip.
  const resumed = togglePause({ ...restarted, startedAt: 560_000 }, 620_000)
  expect(resumed.pausedMs).toBe(60_000)
})

// Only the ratio matters, so km do as well as metres. 2.001 ÷ 2 = 1.0005 rounds up to 1.001; 1.1 ×
// 5.5 ÷ 5 = 1.21 is out of range.
test.each([
  [1, 4.9, 5, 1.02],
  [1, 5, 6, 1.2],
  [1, 13.55, 16.26, 1.2],
  [1, 5, 6.01, null],
  [1.1, 5, 5.5, null],
  [1, 2, 2.001, 1.001],
  [1, 0, 5, null],
  [1, 5, Number.NaN, null],
])('with %f, %f km that are %f km', (factor, measured, actual, expected) => {
  expect(calibrationFactor(factor, measured, actual)).toBe(expected)
})

test('speeds', () => {
  const trip = { ...INITIAL_TRIPMASTER, startedAt: 0, drivenM: 1000 }
  // One millisecond short of ten seconds gives no average; 1 km in a minute is 60 km/h.
  expect([9999, 60_000].map((now) => averageSpeedKmh(trip, now))).toEqual([null, 60])
  expect([10, -1, undefined, Number.NaN].map(speedKmh)).toEqual([36, null, null, null])
})
