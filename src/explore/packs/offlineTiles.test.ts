/*
 * Checks which tiles a route gets, when it is refused for wanting too many, and what size is
 * estimated. The routes are laid out in kilometres from one starting point.
 */
import { describe, expect, test } from 'vitest'
import { tileKey } from '../map/tileMath'
import { estimatePackMb, MAX_PACK_TILES, OFFLINE_ZOOMS, offlineTiles, offlineZoomsFor } from './offlineTiles'

const DUNHUANG = { lat: 40.14, lng: 94.66 }
const KM = 1 / 111.32
/**
 * Degrees of longitude are narrower away from the equator, hence the cosine: 5 km are about 0.059
 * degrees here.
 */
const eastOf = (km: number) => ({ lat: 40.14, lng: 94.66 + (km * KM) / Math.cos((40.14 * Math.PI) / 180) })

describe('a map pack', () => {
  test('follows the route and holds each tile once', () => {
    const tiles = offlineTiles([DUNHUANG, eastOf(5), eastOf(5.1)]) ?? []
    expect(new Set(tiles.map(tileKey)).size).toBe(tiles.length)
    // A set keeps the order of insertion, so this also checks that the zooms come in turn.
    expect([...new Set(tiles.map(({ z }) => z))]).toEqual(OFFLINE_ZOOMS)
    // A corridor of 6 by 1 km needs some 15 columns of 3 rows at the closest zoom.
    expect(tiles.filter(({ z }) => z === 16).length).toBeLessThan(60)
    expect(offlineTiles([])).toEqual([])
    expect(offlineTiles([DUNHUANG])?.length).toBeGreaterThan(4)
  })

  test('covers a corridor, not the box around a long diagonal', () => {
    const diagonal = [DUNHUANG, { lat: 40.14 + 40 * KM, lng: eastOf(40).lng }]
    const tiles = offlineTiles(diagonal, [16]) ?? []
    // A tile is some 0.47 km wide here at zoom 16, so the whole box of 40 by 40 km would take over
    // 7000.
    expect(tiles.length).toBeLessThan(1500)
  })

  test('is refused at once when a stray vertex asks for half the earth', () => {
    const stray = Array.from({ length: 2000 }, (_, i) => (i % 2 ? { lat: 0, lng: 0 } : DUNHUANG))
    const began = performance.now()
    expect(offlineTiles(stray)).toBeNull()
    // Two legs stay below the 40,000 km at which the length alone refuses, so here the counting of
    // tiles has to stop it.
    expect(offlineTiles([DUNHUANG, { lat: 0, lng: 0 }, DUNHUANG])).toBeNull()
    // Listing the tiles would take minutes, also on a busy machine.
    expect(performance.now() - began).toBeLessThan(10_000)
    expect(offlineTiles([DUNHUANG, { lat: 0, lng: 1e308 }])).toBeNull()
    expect(MAX_PACK_TILES).toBe(20_000)
  })

  test('is smaller for drivers, and its size is told beforehand', () => {
    expect(offlineZoomsFor('drive')).toEqual([12, 13, 14, 15])
    // For 8 tiles: 256 KB / 102.4 = 2.5, rounded to 3, gives 0.3.
    expect([0, 8, 100].map(estimatePackMb)).toEqual([0, 0.3, 3.1])
  })
})
