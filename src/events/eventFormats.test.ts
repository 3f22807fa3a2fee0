/*
 * Checks the texts for distances, durations, dates, coordinates and seats at the values where
 * rounding or wording changes. Most tables run one input through related formatters side by side,
 * so that their differences show.
 */
import { expect, test } from 'vitest'
import {
  compactSpan,
  dateRange,
  describeDaysUntil,
  formatCoordinate,
  formatDistanceM,
  formatDistanceMeters,
  formatDuration,
  formatEventWindow,
  routeDates,
  seatsLabel,
} from './eventFormats'

// Whole kilometres start at 10 km in the first text but at 100 km on cards, so 10,500 m gives 11
// km and 10.5 km. Zero is a distance in the first and left out on cards.
test.each([
  [null, '—', null],
  [Number.NaN, '—', null],
  [0, '0 m', null],
  [999.4, '999 m', '999 m'],
  [1149, '1.1 km', '1.1 km'],
  [1150, '1.2 km', '1.2 km'],
  [9960, '10.0 km', '10.0 km'],
  [10_500, '11 km', '10.5 km'],
  [99_949, '100 km', '99.9 km'],
  [100_000, '100 km', '100 km'],
])('%d m: %s, on cards %s', (metres, text, onCards) => {
  expect(formatDistanceMeters(metres)).toBe(text)
  expect(formatDistanceM(metres)).toBe(onCards)
})

// Hours go in halves: 75 / 30 = 2.5 rounds to 3 halves, which is 1.5 hours. In days, 300 minutes
// round to 0 and are raised to 1.
test.each([
  [undefined, undefined, null],
  [45.5, null, '约 45.5 分钟'],
  [75, null, '约 1.5 小时'],
  [105, 'hour', '约 2 小时'],
  [300, 'day', '约 1 天'],
  [3600, 'day', '约 3 天'],
])('%s minutes in %s: %s', (minutes, unit, text) => {
  expect(formatDuration(minutes, unit)).toBe(text)
})

// Without a zone a time text is local time, so these hold on any machine.
const FIRST = '2026-07-05T08:00:00'
/**
 * At one in the morning, less than three times 24 hours after FIRST, yet the span counts four
 * calendar days.
 */
const LAST = '2026-07-08T01:00:00'

// With the end before the start, only the compact span drops the end; the other two write both
// dates as given.
test.each([
  [FIRST, LAST, '2026/07/05 - 2026/07/08', '7月5日 – 7月8日', '07.05 – 07.08 · 4 天'],
  [FIRST, '2026-07-05T23:00:00', '2026/07/05 - 2026/07/05', '7月5日', '07.05 · 1 天'],
  [LAST, FIRST, '2026/07/08 - 2026/07/05', '7月8日 – 7月5日', '07.08 起'],
  [FIRST, null, '2026/07/05 - 待定', '7月5日', '07.05 起'],
  ['soon', LAST, '待定 - 2026/07/08', '7月8日', null],
  [null, '', '时间待定', null, null],
])('from %s to %s', (start, end, window, range, span) => {
  expect([formatEventWindow(start, end), dateRange(start, end), compactSpan(start, end)]).toEqual([window, range, span])
})

test.each([
  ['2026-07-05', '2026-10-12', '7月5日 – 10月12日'],
  ['2026-7-5', '2026-07-08', '7月8日'],
  ['2026-07-05T00:00:00Z', undefined, null],
])('route dates %s and %s: %s', (start, end, text) => {
  expect(routeDates(start, end)).toBe(text)
})

test.each([
  ['2026-07-05T23:30:00+08:00', '今天开始'],
  ['2026-07-06T00:30:00+08:00', '明天开始'],
  ['2026-07-07T00:00:00+08:00', '还有 2 天'],
  [null, '时间待定'],
])('late on 5 July in Beijing, a start at %s: %s', (start, text) => {
  expect(describeDaysUntil(start, Date.parse('2026-07-05T23:30:00+08:00'))).toBe(text)
})

test('coordinates and seats', () => {
  expect([formatCoordinate(0), formatCoordinate(94.6612345), formatCoordinate(null)]).toEqual([
    '0.000000',
    '94.661235',
    '—',
  ])
  // A limit of 0 counts as no limit.
  expect([seatsLabel(12, 30), seatsLabel(12, 0), seatsLabel(12)]).toEqual(['12 / 30', '12 人', '12 人'])
})
