/*
 * Checks how routeShape splits a line into walked and ahead paths, and how a window divides into
 * pieces and tiles. The tests count or compare places in the path strings, not the strings
 * themselves. They share one window at zoom 15 whose edges lie 384 pixels from the middle.
 */
import { expect, test } from 'vitest'
import { approxDistanceM } from '../trip/distance'
import { piecesOf, tilesIn, windowAround } from './mapWindow'
import { measureLine, routeShape } from './routeShape'
import { tileKey, unproject } from './tileMath'

const SIZE = { width: 360, height: 640 }
const MIDDLE = { x: 8_000_128, y: 4_000_128 }
/** Places by their pixels at zoom 15, beside the middle. */
const at = (x: number, y = 0) => unproject({ x: MIDDLE.x + x, y: MIDDLE.y + y }, 15)
const window = windowAround(at(0), 15, SIZE)

const line = [at(-100), at(0), at(100), at(200)]
/**
 * Falls in the middle of the second segment, which is therefore cut: the cut is the third walked
 * place and the first of three ahead.
 */
const half = approxDistanceM(at(-100), at(50))
const ends = (path: string) => path.split(/[ML]/).filter(Boolean).length

test.each([
  [0, 0, 4],
  [half, 3, 3],
  [1e9, 4, 0],
])('after %d m the line has %d travelled places and %d ahead', (walkedM, walked, ahead) => {
  const shape = routeShape(measureLine(line), window, walkedM)
  expect([ends(shape.walked), ends(shape.ahead)]).toEqual([walked, ahead])
  expect(shape.arrows === '').toBe(ahead === 0)
})

test('what lies outside of the window is left out, what crosses it is not', () => {
  // Only the last segment crosses the window, so one M and one L remain although both ends lie far
  // outside.
  const far = [at(-90_000, 5000), at(-5000, 5000), at(-5000), at(5000)]
  expect(ends(routeShape(measureLine(far), window, 0).ahead)).toBe(2)
  // Steps of 0.02 pixels over 100 pixels: about one place is drawn for each pixel.
  const dense = Array.from({ length: 5000 }, (_, index) => at(index / 50))
  expect(ends(routeShape(measureLine(dense), window, 0).ahead)).toBeLessThan(110)
})

test('pieces of a window show together what it shows', () => {
  // In and out of the view, again and again.
  const winding = Array.from({ length: 1500 }, (_, index) => at(900 * Math.sin(index / 40), index - 700))
  const measured = measureLine(winding)
  const walkedM = 0.4 * (measured.along.at(-1) ?? 0)
  // Path numbers count from their own window's corner, so they are turned back into places on the
  // sheet before windows are compared.
  const placesOf = ({ left, top, ...rest }: typeof window, path: string) =>
    path.split(/[ML]/).flatMap((pair) => {
      const [x = Number.NaN, y = Number.NaN] = pair.split(' ').map(Number)
      const isInside = x >= 0 && y >= 0 && x <= rest.right - left && y <= rest.bottom - top
      return pair && isInside ? [`${Math.round(left + x)} ${Math.round(top + y)}`] : []
    })
  for (const part of ['walked', 'ahead'] as const) {
    const whole = placesOf(window, routeShape(measured, window, walkedM)[part])
    const pieces = piecesOf(window, 256).flatMap((piece) => placesOf(piece, routeShape(measured, piece, walkedM)[part]))
    expect(whole.length).toBeGreaterThan(50)
    expect(new Set(pieces)).toEqual(new Set(whole))
  }
})

test('tiles cover the view, and wrap around a world that is narrower', () => {
  expect(tilesIn(window)).toHaveLength(9)
  const world = { lat: 0, lng: 0 }
  // At zoom 1 the world is 512 pixels wide: six columns repeat its two, and rows beyond it are
  // skipped.
  const wide = tilesIn(windowAround(world, 1, { width: 1200, height: 2000 }))
  expect(new Set(wide.map(({ tile }) => tileKey(tile)))).toEqual(new Set(['1/0/0', '1/0/1', '1/1/0', '1/1/1']))
  expect(new Set(wide.map(({ key }) => key)).size).toBe(wide.length)
})
