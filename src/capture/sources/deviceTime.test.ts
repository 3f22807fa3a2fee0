import { expect, test } from 'vitest'
import { GPS_WEEK_ROLLOVER_MS, normalizeDeviceTime } from './deviceTime'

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
