/*
 * Holds the time helpers to fixed examples: which texts are read or refused, how a step past the
 * end of a part is carried on, and how typed digits are cut.
 */
import { expect, test } from 'vitest'
import { joinTime, splitTime, typedPart, withPart } from './timeText'

test.each([
  ['9:5', [9, 5, 0]],
  [' 09:05:07 ', [9, 5, 7]],
  ['10：30', [10, 30, 0]],
  ['10:60', null],
  ['10:30:60', null],
  ['123:00', null],
  ['10-30', null],
])('%s as a time', (text, parts) => {
  expect(splitTime(text)).toEqual(parts)
})

// One second after 23:59:59 makes 86400 seconds, which the remainder by a day turns into 0.
test('steps carry on into the next part, and round the day', () => {
  expect(withPart('23:59:59', 2, 'clock', (value) => value + 1)).toBe('00:00:00')
  expect(withPart('0:00:00', 2, 'duration', (value) => value - 1)).toBe('99:59:59')
  expect(withPart('', 1, 'duration', (value) => value + 1)).toBe('0:01:00')
  expect(joinTime(1, 60, 0, 'clock')).toBe('02:00:00')
})

test('typed digits stay within their part', () => {
  expect([typedPart('75', 1, 'clock'), typedPart('7a', 1, 'clock'), typedPart('', 0, 'clock')]).toEqual([59, 7, 0])
  expect([typedPart('99', 0, 'clock'), typedPart('99', 0, 'duration')]).toEqual([23, 99])
})
