/*
 * Checks rounding and units: 1005 m with two decimals is 100.5 steps, which round to 101 and read
 * 1.01 km.
 */
import { expect, it } from 'vitest'
import { distanceText } from './distance'

it.each([
  [0.4, {}, '0 m'],
  [994, { step: 10 }, '990 m'],
  [1150, {}, '1.2 km'],
  [1150, { decimals: 2 }, '1.15 km'],
  [1005, { decimals: 2 }, '1.01 km'],
  [9960, { wholeFrom: 10_000 }, '10.0 km'],
  [10_500, { wholeFrom: 10_000 }, '11 km'],
] as const)('%s m with %o reads %s', (metres, form, text) => {
  expect(distanceText(metres, form)).toBe(text)
})
