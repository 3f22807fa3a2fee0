/*
 * Checks the repair of receiver times against fixed clocks, so that no result depends on the day
 * of the run. Single fixes meet a plausible phone clock and one that is years behind; logs are
 * tried for the shift they need as a whole.
 */
import { expect, test } from 'vitest'
import { findLogDelay, GPS_WEEK_ROLLOVER_MS, normalizeDeviceTime } from './deviceTime'

const NOW = Date.UTC(2026, 10, 12, 8)
const HOUR = 3_600_000

test.each([
  ['a time close to the device clock stays', NOW - 20 * HOUR, NOW - 20 * HOUR],
  ['one period behind', NOW - GPS_WEEK_ROLLOVER_MS + HOUR, NOW + HOUR],
  ['two periods behind', NOW - 2 * GPS_WEEK_ROLLOVER_MS, NOW],
  ['two days ahead', NOW + 48 * HOUR, NOW],
  ['three days behind', NOW - 72 * HOUR, NOW],
  ['zero', 0, NOW],
  ['no number', Number.NaN, NOW],
])('%s', (_, fixTime, expected) => {
  expect(normalizeDeviceTime(fixTime, NOW)).toBe(expected)
})

test('a time that agrees with the phone stays, also of a season before the app was built', () => {
  const then = Date.UTC(2025, 4, 1)
  expect(normalizeDeviceTime(then - HOUR, then)).toBe(then - HOUR)
})

test('a phone that lives in 2020 does not take the satellites along', () => {
  const phoneClock = Date.UTC(2020, 0, 1)
  expect(normalizeDeviceTime(NOW, phoneClock)).toBe(NOW)
  expect(normalizeDeviceTime(NOW - GPS_WEEK_ROLLOVER_MS, phoneClock)).toBe(NOW)
})

// The five-year-old log would also move by one period of 7168 days, but that puts its end some 14
// years ahead of `NOW`, so the delay stays 0.
test.each([
  ['of last month by an old receiver moves up', NOW - GPS_WEEK_ROLLOVER_MS - 30 * 24 * HOUR, GPS_WEEK_ROLLOVER_MS],
  ['that is as old as it says stays', NOW - 5 * 365 * 24 * HOUR, 0],
  ['of last month stays', NOW - 30 * 24 * HOUR, 0],
])('a log %s', (_, endTime, delay) => {
  expect(findLogDelay(endTime, NOW)).toBe(delay)
})
