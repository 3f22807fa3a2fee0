/*
 * Feeds the odometer made-up fixes along a meridian and checks which steps count as driven, how
 * resets are taken back and how a distance is shown.
 */
import { expect, test } from 'vitest'
import {
  accumulateSample,
  formatOdometer,
  INITIAL_ODOMETER,
  type OdometerSample,
  partialDistanceM,
  resetPartial,
  resetTotal,
  totalDistanceM,
  undoReset,
} from './odometer'

const START = { lat: 40, lng: 94, accuracyM: 5, speedMps: null, deviceTime: 1_000_000 }
/**
 * One degree of latitude on a sphere with a radius of 6371 km, so the expected metres can be
 * written down directly.
 */
const METRES_PER_DEGREE = 111_194.9

/** So many metres north of the start, so many seconds after it. */
const at = (metres: number, seconds: number, changes: Partial<OdometerSample> = {}): OdometerSample => ({
  ...START,
  lat: START.lat + metres / METRES_PER_DEGREE,
  deviceTime: START.deviceTime + seconds * 1000,
  ...changes,
})
/**
 * Each drive begins at the anchored first fix. That constant is declared below, which works
 * because drive is called only inside the tests.
 */
const drive = (...samples: OdometerSample[]) =>
  samples.reduce((odometer, one) => accumulateSample(odometer, one), anchored)
const anchored = accumulateSample(INITIAL_ODOMETER, START)

// With the wrong clock, 10 of the 80 metres are lost, and counting goes on after it.
test.each<[string, OdometerSample[], number]>([
  ['a rejected step is made up for by the next', [at(2, 1), at(4, 2)], 4],
  ['a standing car drifts', [at(8, 1, { speedMps: 0.3 })], 0],
  ['a slow car moves', [at(8, 1, { speedMps: 0.6 })], 8],
  ['no car is that fast', [at(200, 2)], 0],
  ['a blurred fix', [at(20, 1, { accuracyM: 35 })], 0],
  ['two fixes out of order', [at(20, 2), at(10, 1), at(40, 3)], 40],
  ['one fix with tomorrow’s time', [at(20, 1), at(30, 86_400), at(40, 2), at(60, 3), at(80, 4)], 70],
])('%s', (_, samples, metres) => expect(totalDistanceM(drive(...samples))).toBeCloseTo(metres, 1))

test('a first fix has to be good enough', () => {
  expect(accumulateSample(INITIAL_ODOMETER, { ...START, accuracyM: 35 })).toBe(INITIAL_ODOMETER)
})

test('the last reset can be taken back for five seconds', () => {
  const driven = { ...anchored, rawTraveledM: 1000 }
  const partial = resetPartial(driven, 0)
  const both = resetTotal(partial, 500, 0)
  expect([totalDistanceM(both), partialDistanceM(both)]).toEqual([500, 0])
  // Only the last reset is undone: the total is back at 1000, the partial stays at 0.
  const undone = undoReset(both, 5000)
  expect([totalDistanceM(undone), partialDistanceM(undone)]).toEqual([1000, 0])
  expect(undoReset(both, 5001)).toBe(both)
})

// Metres are shown as kilometres, rounded to two decimals; a negative or invalid distance reads as
// zero.
test.each([
  [12_340, '12.34'],
  [999, '1.00'],
  [-2, '0.00'],
  [Number.NaN, '0.00'],
])('%d m reads %s', (metres, text) => expect(formatOdometer(metres)).toBe(text))
