/*
 * Checks distances and first bearings against known values, including two equal places and the
 * line where longitude changes sign.
 */
import { expect, test } from 'vitest'
import { bearingDegrees, distanceMeters } from './geodesy'

const origin = { lat: 0, lng: 0 }

test('a degree along the equator, a kilometre in the desert, and nothing at all', () => {
  expect(distanceMeters(origin, { lat: 0, lng: 1 })).toBeCloseTo(111194.93, 1)
  expect(distanceMeters({ lat: 40, lng: 94 }, { lat: 40, lng: 94.01 })).toBeCloseTo(851.8, 0)
  expect(distanceMeters(origin, origin)).toBe(0)
  // The longitudes differ by 359.999 degrees, yet the places lie 0.001 degrees apart: the squared
  // sine of half the difference is the same for both.
  expect(distanceMeters({ lat: 0, lng: 179.9995 }, { lat: 0, lng: -179.9995 })).toBeCloseTo(111.19, 1)
})

test.each([
  [{ lat: 1, lng: 0 }, 0],
  [{ lat: 0, lng: 1 }, 90],
  [{ lat: -1, lng: 0 }, 180],
  [{ lat: 0, lng: -1 }, 270],
  [origin, 0],
])('the way to %j begins at %d degrees', (to, bearing) => {
  expect(bearingDegrees(origin, to)).toBeCloseTo(bearing, 6)
})
