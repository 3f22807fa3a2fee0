/*
 * Checks how a heading of the phone becomes one of the picture: it wraps at 360, and an unknown
 * one stays -1.
 */
import { expect, test } from 'vitest'
import { turnedBy } from './compassReading'

// On the right side, 100 + 270 + 360 = 730, which leaves 10.
test.each([
  ['upright', 0, [40, 43], [40, 43]],
  ['on its left side', 90, [40, 43], [130, 133]],
  ['on its right side', 270, [100, 103], [10, 13]],
  ['just west of true north', 0, [-3, 1], [357, 1]],
  ['the same, on its left side', 90, [-3, 1], [87, 91]],
  ['without a place, on its left side', 90, [-1, 43], [-1, 133]],
])('a phone %s', (_, rotation, [trueHeading = 0, magHeading = 0], [trueOnScreen, magOnScreen]) => {
  const reading = turnedBy(rotation, { trueHeading, magHeading })
  expect(reading).toEqual({ trueHeading: trueOnScreen, magHeading: magOnScreen })
})
