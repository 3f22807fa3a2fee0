/*
 * Sends made-up clock readings through the stopwatch's pure functions, each state feeding the
 * next, and checks which laps count as fastest and slowest.
 */
import { expect, test } from 'vitest'
import { elapsedMs, INITIAL_STOPWATCH, lapExtremes, lapStopwatch, startStopwatch, stopStopwatch } from './stopwatch'

test('runs, stops and laps', () => {
  let watch = startStopwatch(INITIAL_STOPWATCH, 1000)
  expect(startStopwatch(watch, 2000)).toBe(watch)
  watch = stopStopwatch(watch, 4000)
  expect([stopStopwatch(watch, 5000), lapStopwatch(watch, 5000, 0)]).toEqual([watch, watch])
  watch = lapStopwatch(startStopwatch(watch, 10_000), 12_000, 77)
  watch = lapStopwatch(watch, 15_000, 88)
  // The runs last 3000 ms (1000 to 4000) and 5000 ms (10,000 to 15,000); the pause between them
  // doesn't count.
  expect(elapsedMs(watch, 15_000)).toBe(8000)
  expect(watch.laps).toEqual([
    { index: 2, totalMs: 8000, splitMs: 3000, at: 88 },
    { index: 1, totalMs: 5000, splitMs: 5000, at: 77 },
  ])
})

test.each([
  [[3000, 5000, 3000], { fastest: 3, slowest: 2 }],
  [[3000, 3000], { fastest: 2, slowest: 2 }],
  [[3000], { fastest: null, slowest: null }],
])('of the laps %j', (splits, extremes) => {
  // Reversed because `lapExtremes` takes the newest lap first, which decides ties.
  const laps = splits.map((splitMs, index) => ({ index: index + 1, totalMs: 0, splitMs, at: 0 })).reverse()
  expect(lapExtremes(laps)).toEqual(extremes)
})
