/*
 * Covers the arithmetic of a regularity section on plain values: ideal times, deviations, crossed
 * kilometres and edits of the table. The last test then takes one section through start, movement,
 * a change of average and the end, feeding each returned state into the next call.
 */
import { expect, test } from 'vitest'
import {
  advanceRegularity,
  catchUpSpeedKmh,
  changeAverage,
  crossedKilometres,
  endRegularity,
  INITIAL_REGULARITY,
  idealElapsedMs,
  type RegularitySegment,
  regularityStatus,
  removeSegment,
  segmentResults,
  startRegularity,
  upsertSegment,
} from './regularity'

const table = (...segments: [fromM: number, speedKmh: number][]): RegularitySegment[] =>
  segments.map(([fromM, speedKmh]) => ({ fromM, speedKmh }))

// At 1500 m the first kilometre takes 100 s at 10 m/s and the next 500 m take 25 s at 20 m/s. A
// stretch at 0 km/h adds no time instead of dividing by zero.
test.each([
  [table([0, 36]), 1000, 100_000],
  [table([0, 36], [1000, 72]), 1000, 100_000],
  [table([0, 36], [1000, 72]), 1500, 125_000],
  [table([0, 0], [1000, 72]), 2000, 50_000],
  [[], 5000, 0],
])('the ideal time of %j at %i m', (segments, distance, ideal) => {
  expect(idealElapsedMs(segments, distance)).toBeCloseTo(ideal, 6)
})

// The band includes its limits of 2000 ms. Being 5 s late leaves 15 of the 20 seconds, so 60 km/h
// becomes 60 × 20 / 15 = 80; being 20 s late leaves none, hence null.
test('deviations, and how to make them up', () => {
  expect([-2001, -2000, 2000, 2001].map(regularityStatus)).toEqual(['early', 'on_time', 'on_time', 'late'])
  expect([5000, -10_000, 20_000].map((deviation) => catchUpSpeedKmh(60, deviation))).toEqual([80, 40, null])
  expect(catchUpSpeedKmh(0, 0)).toBeNull()
})

// A mark exactly at the start of the stretch is not counted again, while one exactly at its end
// is.
test.each([
  [999, 3000, [1, 2, 3]],
  [1000, 1999, []],
  [0, 1000, [1]],
])('the kilometres from %i to %i m', (from, to, kilometres) => {
  expect(crossedKilometres(from, to)).toEqual(kilometres)
})

// 4100.4 is stored as 4100. 4100.6 becomes 4101, a full metre away, and so is a segment of its
// own. An empty table gets a first segment at 0 with the same average.
test('the speed table', () => {
  const planned = upsertSegment(table([0, 40]), { fromM: 4100.4, speedKmh: 38 })
  expect(planned).toEqual(table([0, 40], [4100, 38]))
  expect(upsertSegment(planned, { fromM: 4100.6, speedKmh: 36 })).toHaveLength(3)
  expect(upsertSegment(planned, { fromM: 0, speedKmh: 50 })).toEqual(table([0, 50], [4100, 38]))
  expect(upsertSegment([], { fromM: 4100, speedKmh: 38 })).toEqual(table([0, 38], [4100, 38]))
  expect([0, 1].map((index) => removeSegment(planned, index).length)).toEqual([2, 1])
})

const start = (speedKmh: number, at: number) => ({ speedKmh, at, isCorrected: true })

// The average given at the start replaces the planned 40 at 0 m. 600 m at 36 km/h are due after 60
// s and the change comes after 61 s, hence the first result of 1000.
test('a section with a planned and a sudden change of average', () => {
  let section = startRegularity({ ...INITIAL_REGULARITY, segments: table([0, 40], [1000, 72]) }, start(36, 500_000))
  section = advanceRegularity(section, 600, 560_000)
  section = changeAverage(section, 18, 561_000)
  // A plan for the next metre leaves the average in force alone.
  section = { ...section, segments: upsertSegment(section.segments, { fromM: 600.6, speedKmh: 20 }, 2) }
  expect(section.segments).toEqual(table([0, 36], [600, 18], [601, 20], [1000, 72]))
  // This one step from 600 to 1100 m crosses 601 m and 1000 m, so both get the same actual time of
  // 140,000 ms. Their ideal times are 60,200 and 132,020 ms, which gives 79,800 and 7980.
  section = advanceRegularity(section, 500, 640_000)
  expect(section.kmLog).toEqual([{ km: 1, actualMs: 140_000 }])
  const results = segmentResults(section.segments, section.crossings).map(({ deltaMs }) => deltaMs)
  expect(results).toEqual([1000, expect.closeTo(79_800, 3), expect.closeTo(7980, 3), null])

  // A table with several averages outlives the section, along with the change made by hand; a
  // single average is dropped.
  expect(endRegularity(section)).toEqual({ ...INITIAL_REGULARITY, segments: section.segments })
  expect(endRegularity(startRegularity(INITIAL_REGULARITY, start(40, 0)))).toEqual(INITIAL_REGULARITY)
})
