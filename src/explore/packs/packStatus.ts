/*
 * Tells how many of a pack's tiles or photos are stored and what they take. Both kinds go through
 * `statusOf`, whose checks are synchronous, so the look-ups have to be awaited before it.
 */
import type { TilePlace } from '../map/tileMath'
import type { Position } from '../trip/exploreTrip'
import { estimatePackMb, OFFLINE_ZOOMS, offlineTiles } from './offlineTiles'
import { hasLocalPhoto, lookUpPhotos, photosSize } from './photoFiles'
import { dropEmptyTiles, hasWholeTile, lookUpColumns, tilesSize } from './tileFiles'

export interface PackStatus {
  total: number
  ready: number
  /** Estimated, unless `actual` says that it was measured. */
  sizeMb: number
  actual?: boolean
}

const MB_PER_PHOTO = 0.2

export const toOneDecimal = (value: number): number => Math.round(value * 10) / 10

const inMb = (bytes: number) => toOneDecimal(bytes / 1024 ** 2)

/**
 * Measures only when everything is there. With 9 of 10 items, or with none asked for, the estimate
 * stands and `actual` is left out.
 */
async function statusOf<T>(
  items: readonly T[],
  isThere: (item: T) => boolean,
  estimateMb: number,
  measure: (items: readonly T[]) => Promise<number>,
): Promise<PackStatus> {
  const total = items.length
  const ready = items.filter(isThere).length
  if (total === 0 || ready < total) return { total, ready, sizeMb: estimateMb }
  return { total, ready, sizeMb: inMb(await measure(items)), actual: true }
}

export async function tilesStatus(tiles: readonly TilePlace[]): Promise<PackStatus> {
  await lookUpColumns(tiles)
  // Awaited before the count, so that `ready` reflects what it leaves.
  await dropEmptyTiles(tiles)
  return statusOf(tiles, hasWholeTile, estimatePackMb(tiles.length), tilesSize)
}

/** Null when the route is too long for a pack. */
export async function mapStatus(line: readonly Position[], zooms = OFFLINE_ZOOMS): Promise<PackStatus | null> {
  // The page that asks is drawn first.
  await new Promise((resolve) => setTimeout(resolve, 0))
  // Null is passed on, while an empty list is truthy and gives a status with a total of 0.
  const tiles = offlineTiles(line, zooms)
  return tiles && tilesStatus(tiles)
}

export async function photoStatus(urls: readonly string[]): Promise<PackStatus> {
  await lookUpPhotos()
  // Twelve photos are estimated at 2.4 MB.
  return statusOf(urls, hasLocalPhoto, toOneDecimal(urls.length * MB_PER_PHOTO), photosSize)
}
