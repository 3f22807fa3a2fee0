/*
 * Checks the pure parts of the clock with fixed numbers: the choice of a source at its age limits,
 * the window of offsets with its median, and the written forms of times. No timers or mocks are
 * needed, since the functions take the time as an argument.
 */
import { expect, test } from 'vitest'
import { formatClockFull, formatDate, formatDuration, formatOffset, msToNextSecond } from './clockTexts'
import { medianOffset, pickTimeSource, pushSample } from './timeSource'

const NOW = 1_800_000_000_000

// Each pair is an offset and an age in milliseconds. Ages of 5000 and 600000 still count, one more
// does not; a gap of exactly 500 is no disagreement.
test.each([
  ['nothing', null, null, { kind: 'device', offsetMs: 0, disagree: false }],
  ['satellites', [300, 5000], [280, 0], { kind: 'gps', offsetMs: 300, disagree: false }],
  ['old satellites', [300, 5001], [-250, 600_000], { kind: 'ntp', offsetMs: -250, disagree: false }],
  ['everything old', [300, 5001], [-250, 600_001], { kind: 'device', offsetMs: 0, disagree: false }],
  ['half a second apart', [250, 0], [-250, 0], { kind: 'gps', offsetMs: 250, disagree: false }],
  ['further apart', [300, 0], [-250, 0], { kind: 'gps', offsetMs: 300, disagree: true }],
])('the time source with %s', (_, gps, ntp, source) => {
  const reference = (from: number[] | null) => from && { offsetMs: from[0] ?? 0, at: NOW - (from[1] ?? 0) }
  expect(pickTimeSource({ gps: reference(gps), ntp: reference(ntp), now: NOW })).toEqual(source)
})

test('the median of the last ten offsets', () => {
  // Eleven samples go in, so the oldest zero falls out.
  const window = [...Array(9).fill(0), 7, 8].reduce<number[]>((samples, offset) => pushSample(samples, offset), [])
  expect(window).toEqual([...Array(8).fill(0), 7, 8])
  expect([medianOffset([]), medianOffset([10, 30, 20]), medianOffset([10, 30, 20, 40])]).toEqual([null, 20, 25])
})

test('times as the tools write them', () => {
  // 16:05 UTC is already 00:05 of the next day in Beijing.
  const evening = Date.UTC(2026, 0, 1, 16, 5, 9, 70)
  expect(formatDate(evening)).toBe('2026-01-02  星期五')
  expect(formatClockFull(evening)).toBe('00:05:09.070')
  expect([250, 0, -1500].map(formatOffset)).toEqual(['+0.250 s', '+0.000 s', '−1.500 s'])
  // The arrow keeps the index of `map` out of `withHours`. 3599999.6 is rounded before it is
  // split, so it becomes a full hour.
  expect([61_000, 3_599_999.6, -500].map((ms) => formatDuration(ms))).toEqual([
    '01:01.000',
    '01:00:00.000',
    '−00:00.500',
  ])
  expect(formatDuration(1000, true)).toBe('00:00:01.000')
  expect([12_000, 12_250].map(msToNextSecond)).toEqual([1000, 750])
})
