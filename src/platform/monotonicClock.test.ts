/*
 * Checks twenty readings in a row for fractions of a millisecond.
 */
import { expect, test } from 'vitest'
import { monotonicNow } from './monotonicClock'

test('counts in whole milliseconds, which is what the server takes', () => {
  for (let look = 0; look < 20; look += 1) expect(monotonicNow() % 1).toBe(0)
})
