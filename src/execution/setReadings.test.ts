/*
 * Plays rows of fixes into an odometer, sets total and partial during a silence, and checks how
 * much of the next step still counts. Each fix goes to `LastFix` first, then through
 * `accumulateSample` and `keepSetReadings`, as a reading is dated by the last fix seen. Fake
 * timers and a separate satellite time advance together, while the phone's clock is put back an
 * hour in between.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import {
  accumulateSample,
  INITIAL_ODOMETER,
  partialDistanceM,
  resetPartial,
  resetTotal,
  totalDistanceM,
} from './odometer'
import { keepSetReadings, LastFix, type SettableOdometer } from './setReadings'

const START = Date.UTC(2026, 4, 1)

beforeEach(() => void vi.useFakeTimers({ now: START }))
afterEach(() => void vi.useRealTimers())

type Fix = [metres: number, speedMps: number | null, accuracyM?: number]

/** One a second. */
const standing = (seconds: number): Fix[] => Array.from({ length: seconds }, (_, at) => [at % 2, 0.1])
/**
 * Fixes 20 m apart at 20 m/s: `driving(100)` gives 20, 40, 60, 80 and 100.
 */
const driving = (toM: number, accuracyM?: number): Fix[] =>
  Array.from({ length: toM / 20 }, (_, at) => [(at + 1) * 20, 20, accuracyM])

// In the first row the step is 20 m in 1 s and the reading is set after 0.4 s, so 8 m lie before
// it and 12 m count. In the tunnel 2100 m take 105 s, of which the last 5 s leave 100 m.
test.each<[string, before: Fix[], silentS: number, after: [inS: number, atM: number], drivenM: number]>([
  ['while driving, between two fixes', driving(100), 0.4, [0.6, 120], 12],
  ['in a tunnel', driving(100), 100, [5, 2200], 100],
  ['on the start line', standing(600), 0.9, [0.1, 10], 10],
  ['on the start line, by a phone without speeds', standing(600).map(([metres]) => [metres, null]), 0, [1, 10], 10],
  ['after ten minutes without a signal, where the car stood', [...driving(100), [100, 0]], 600, [10, 246], 146],
  ['in a tunnel that begins at the start line', [...standing(600), [2, 2]], 100, [5, 2100], 100],
  ['in a canyon behind the start line', [...standing(60), ...driving(2000, 80)], 0, [1, 2020], 20],
])('what is set %s stands', (_, before, silentS, [inS, atM], drivenM) => {
  const lastFix = new LastFix()
  let odometer: SettableOdometer = INITIAL_ODOMETER
  let satelliteTime = START
  const wait = (seconds: number) => {
    vi.advanceTimersByTime(seconds * 1000)
    satelliteTime += seconds * 1000
  }
  const take = ([metres, speedMps, accuracyM = 5]: Fix) => {
    const sample = { lat: metres / 111_194.93, lng: 0, accuracyM, speedMps, deviceTime: satelliteTime }
    lastFix.see(sample)
    odometer = keepSetReadings(odometer, accumulateSample(odometer, sample), satelliteTime)
  }
  for (const [index, fix] of before.entries()) {
    if (index > 0) wait(1)
    take(fix)
  }
  // Somebody sets the phone's clock.
  vi.setSystemTime(START - 3_600_000)
  wait(silentS)
  odometer = lastFix.dateSet(resetTotal(odometer, 5000), 'total')
  odometer = lastFix.dateSet(resetPartial(odometer), 'partial')
  wait(inS)
  take([atM, 20])
  expect(Math.abs(totalDistanceM(odometer) - 5000 - drivenM)).toBeLessThan(3)
  // Both were set at the same moment, so they have to lose the same share of the step.
  expect(partialDistanceM(odometer)).toBeCloseTo(totalDistanceM(odometer) - 5000, 6)
})
