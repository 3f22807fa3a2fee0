/*
 * Checks which zeros of the phone become null and which stay.
 */
import { expect, test } from 'vitest'
import { withoutUnknown } from './positionReading'

const place = { latitude: 40.5, longitude: 93.1 }
const known = { ...place, altitude: 1100, accuracy: 4, altitudeAccuracy: 6, heading: 0, speed: 12 }

test.each([
  ['drives due north', known, known],
  [
    'stands, and has found itself by radio masts',
    { ...place, altitude: 0, accuracy: 20, altitudeAccuracy: 0, heading: 0, speed: 0 },
    { ...place, altitude: null, accuracy: 20, altitudeAccuracy: null, heading: null, speed: 0 },
  ],
])('a phone that %s', (_, coords, expected) => {
  // The heading of 0 stays at a speed of 12 and becomes null at 0. The whole reading is compared,
  // so time and `mocked` must come through too.
  expect(withoutUnknown({ coords, timestamp: 1, mocked: false })).toEqual({
    coords: expected,
    timestamp: 1,
    mocked: false,
  })
})
