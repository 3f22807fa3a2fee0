/*
 * Checks that the distance between two positions is filled in well enough for the deviation to
 * stay steady. One test simulates a drive with delayed positions through path, section and reading
 * together; the others pin the limits of carrying on, the refusal of inexact positions and the
 * choice of clock for a position's age.
 */
import { expect, test } from 'vitest'
import type { ToolLocation } from '../toolLocation'
import { readRegularity } from './readings'
import { advanceRegularity, INITIAL_REGULARITY, startRegularity } from './regularity'
import { aheadM, NO_PATH, positionAge, type SectionPath, stepPath } from './sectionPath'

const MPS = 40 / 3.6

/**
 * Places lie due north of latitude 40, so metres convert to degrees with one factor and no
 * longitude is involved.
 */
const place = (metres: number, at: number, changes: Partial<ToolLocation> = {}): ToolLocation => ({
  lat: 40 + metres / 111_194.9,
  lng: 93,
  accuracyM: 4,
  altitudeM: null,
  speedMps: MPS,
  headingDeg: 0,
  origin: 'fused',
  at,
  ...changes,
})

// Positions are made on the full second and arrive 180 ms later, and the start falls between two
// of them. The start has to take over the distance already carried on: 430 ms after the position
// made at 2000, about 4.8 m at 11.1 m/s. Without it the section would begin with that stretch as a
// false lead.
test('a car that drives its average is on time at every moment, whenever it passed the start', () => {
  const LATE_MS = 180
  const START = 2430
  let path = NO_PATH
  let section = INITIAL_REGULARITY
  const deviations: number[] = []
  for (let now = 0; now <= 20_000; now += 10) {
    if (now % 1000 === LATE_MS) {
      const madeAt = now - LATE_MS
      const step = stepPath(path, place((MPS * madeAt) / 1000, now), { deviceTime: madeAt, madeAt })
      path = step.path
      section = advanceRegularity(section, step.movedM, now)
    }
    if (now === START) {
      section = startRegularity(section, { speedKmh: 40, at: now, isCorrected: true, aheadM: aheadM(path, now) })
    }
    if (now > START) deviations.push(readRegularity(section, now, aheadM(path, now)).deviationMs)
  }
  expect(Math.max(...deviations.map(Math.abs))).toBeLessThan(5)
})

// 9000 ms are cut to 2000. A moment before the last position gives a negative distance, not 0.
test.each([
  ['for two seconds at most', {}, 9000, 2 * MPS],
  ['not while it stands', { speedMps: 0.4 }, 1000, 0],
  ['not without a speed', { speedMps: null }, 1000, 0],
  ['back to a moment ago', {}, -300, -0.3 * MPS],
])('the distance is carried on %s', (_, changes, now, metres) => {
  // `from` may be null here, as `aheadM` reads just `fromAt` and `exact`.
  const path: SectionPath = { from: null, fromAt: 0, exact: place(0, 0, changes) }
  expect(aheadM(path, now)).toBeCloseTo(metres, 6)
})

test('a position that is too inexact to count changes nothing', () => {
  const { path } = stepPath(NO_PATH, place(0, 0), { deviceTime: 0, madeAt: 0 })
  const step = stepPath(path, place(50, 4000, { accuracyM: 31 }), { deviceTime: 4000, madeAt: 4000 })
  expect(step).toEqual({ path, movedM: 0 })
})

// Ages below 0 or above 10 s are dropped and the smallest of the rest wins. For 7000 the clocks
// give 3120 and 120, so 120; if none fits, the age is 0.
test.each([
  ['the phone’s time', 10_000, [10_120, 7120], 120],
  ['the satellites’, while the phone is ahead', 7000, [10_120, 7120], 120],
  ['the satellites’, while the phone is behind', 7000, [4120, 7120], 120],
  ['a time that is weeks behind', 7000 - 6e11, [10_120, 7120], 0],
])('a position with %s is as old as it is', (_, timestamp, clocks, age) => {
  expect(positionAge(timestamp, clocks)).toBe(age)
})
