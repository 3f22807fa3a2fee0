/*
 * Checks the projection and what is built on it: bounds, the zoom that fits them, and the tiles
 * that cover them.
 */
import { expect, test } from 'vitest'
import { boundsOf, expandBounds, fitZoom, metersPerPixel, project, tileKey, tilesFor, unproject } from './tileMath'

const DUNHUANG = { lat: 40.14, lng: 94.66 }
const KM = 1 / 111.32
const eastOf = (km: number) => ({ lat: 40.14, lng: 94.66 + (km * KM) / Math.cos((40.14 * Math.PI) / 180) })

test('a position comes back from the pixels it was projected to', () => {
  const { lat, lng } = unproject(project(DUNHUANG, 16), 16)
  expect([lat, lng]).toEqual([expect.closeTo(40.14, 9), expect.closeTo(94.66, 9)])
  // The pole is clamped to the map's upper edge, and x is the full width of 256 * 8.
  expect(project({ lat: 90, lng: 180 }, 3)).toEqual({ x: 2048, y: expect.closeTo(0, 4) })
  expect(metersPerPixel(0, 13)).toBeCloseTo(19.1, 1)
})

// With 24 pixels of padding on each side, 360 leaves 312: 20 km take about 171 pixels at zoom 10
// and 342 at zoom 11. Half the world doesn't fit even at zoom 3, which is the lower limit.
test.each([
  ['a single place', [DUNHUANG], 360, 18],
  ['a day out', [DUNHUANG, eastOf(20)], 360, 10],
  [
    'half the world',
    [
      { lat: 0, lng: -90 },
      { lat: 0, lng: 90 },
    ],
    360,
    3,
  ],
  ['a view without a size', [DUNHUANG], 0, 15],
  ['a view smaller than its margins', [DUNHUANG], 40, 3],
])('%s fits', (_, positions, width, zoom) => {
  const bounds = boundsOf(positions)
  expect(bounds && fitZoom(bounds, width, 640)).toBe(zoom)
})

test('tiles end at the edges of the world', () => {
  const keys = tilesFor({ west: 170, east: 200, south: 80, north: 89 }, 3).map(tileKey)
  expect(keys).toEqual(['3/7/0'])
})

test('the margin east and west stays bounded near the poles', () => {
  // The cosine of 85 degrees is about 0.09, so the floor of 0.2 applies: 0.01 / 0.2 = 0.05.
  const { west, north } = expandBounds({ west: 0, east: 0, south: 85, north: 85 }, 1113.2)
  expect([west, north]).toEqual([expect.closeTo(-0.05, 6), expect.closeTo(85.01, 6)])
})
