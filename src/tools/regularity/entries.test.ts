/*
 * Pins how typed averages and distances become numbers, which ones are refused, and which message
 * a refused segment brings.
 */
import { expect, test } from 'vitest'
import { parseSegment, parseSpeed, stepSpeed } from './entries'

// 38，25 shows both the Chinese comma and rounding up from the half. 4e1 would be a number to
// `Number`, but the pattern admits no exponent. The limit of 300 is itself excluded.
test.each([
  ['36', 36],
  [' 299.9 ', 299.9],
  ['38，25', 38.3],
  ['300', null],
  ['0', null],
  ['', null],
  ['4e1', null],
])('the average %j', (text, speed) => {
  expect(parseSpeed(text)).toBe(speed)
})

test('steps keep one decimal and end at 1 km/h, below which they only lead up', () => {
  expect([stepSpeed(1.5, -1), stepSpeed(1, -0.1), stepSpeed(39.9, 0.1), stepSpeed(0.5, 0.1)]).toEqual([1, 1, 40, 0.6])
})

const NO_DISTANCE = '请输入里程，例如 4.10（第一段从 0 起，不用填）'

// The upper limit of 2000 km is still accepted, unlike that of the speed.
test.each([
  ['4.10', '38', null, { fromM: 4100, speedKmh: 38 }],
  ['2000', '38', null, { fromM: 2_000_000, speedKmh: 38 }],
  ['2000.5', '38', null, NO_DISTANCE],
  ['0', '38', null, NO_DISTANCE],
  ['', '', null, NO_DISTANCE],
  ['4.10', '', null, '请输入均速，例如 38'],
  ['4.10', '38', 5000, '这个里程已经走过了，请填后面的'],
  // It would begin at 4100 m, which lies behind.
  ['4.1004', '38', 4100.2, '这个里程已经走过了，请填后面的'],
])('a segment from %j km at %j, %j m driven', (km, speed, driven, segment) => {
  expect(parseSegment(km, speed, driven)).toEqual(segment)
})
