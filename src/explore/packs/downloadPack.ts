/*
 * Counts which of a route's tiles and photos are stored, then has a few workers fetch the rest,
 * tiles before photos. The functions for a single tile or photo throw when it fails;
 * `downloadPack` catches that for each item, counts it and decides whether to go on. All workers
 * share one result object, whose flags are read before each new item and so end the round. Unless
 * it was stopped, the storage is counted once more for the last report.
 */
import { isOnline } from '@/platform/network'
import { downloadFile, freeBytes } from '@/platform/storage/byteFiles'
import { AnswerError } from '@/server/apiRequest'
import { downloadFromServer } from '@/server/downloadFromServer'
import type { TilePlace } from '../map/tileMath'
import type { Position } from '../trip/exploreTrip'
import { tileUrl } from '../trip/tripApi'
import { OFFLINE_ZOOMS, offlineTiles } from './offlineTiles'
import { type PackStatus, photoStatus, tilesStatus, toOneDecimal } from './packStatus'
import { hasLocalPhoto, packPhotoPlace, rememberPhoto } from './photoFiles'
import { expectNewTiles, hasLocalTile, hasWholeTile, localTileUri, PACK_LAYERS, rememberTile } from './tileFiles'

// Takes a route's map and photos along. Each file is on the phone whole or not at all, so that a download that was cut
// off, at whatever moment, goes on with what is missing.

/** @public */
export const PACK_MAX_CONSECUTIVE_FAILURES = 6
/**
 * As many as the failures in a row that end the tiles, so one round of requests failing together
 * is enough to give up.
 */
const TILE_WORKERS = 6
const PHOTO_WORKERS = 3
const TIMEOUT_MS = 20_000

/** A pack never takes the last of a phone that still has tracks to record. */
const LEFT_FREE_BYTES = 100 * 1024 ** 2

export type PackResult = Awaited<ReturnType<typeof downloadPack>>

export interface PackOptions {
  line: readonly Position[]
  zooms?: readonly number[]
  photos?: readonly string[]
  photosOnly?: boolean
  accessToken: string
  /**
   * Called before the first download, after each item whether it came or not, and at the end
   * unless stopped.
   */
  onProgress?: (status: PackStatus) => void
  shouldStop?: () => boolean
}

/**
 * Carries the status, so that `onFailure` can tell a server's refusal from a connection that
 * broke.
 */
class TileHttpError extends AnswerError {}

const isSuccess = (status: number) => status >= 200 && status <= 299

/** Statuses that the next tile would get as well. @public */
export const isFatalTileStatus = (status: number): boolean =>
  status === 503 || (status >= 400 && status < 500 && status !== 408 && status !== 429)

async function downloadTile(tile: TilePlace, accessToken: string): Promise<void> {
  for (const layer of PACK_LAYERS) {
    // A tile whose second layer failed goes on with that one the next time.
    if (hasLocalTile(layer, tile)) continue
    const url = tileUrl(layer, tile.z, tile.x, tile.y)
    const wishes = { timeoutMs: TIMEOUT_MS, token: accessToken, pictureOnly: true }
    const status = await downloadFromServer(url, localTileUri(layer, tile), wishes)
    // Thrown before `rememberTile`, so a refused layer is not noted as present.
    if (!isSuccess(status)) throw new TileHttpError(`瓦片 ${status}`, status)
    rememberTile(layer, tile)
  }
}

async function downloadPhoto(url: string): Promise<void> {
  const status = await downloadFile(url, packPhotoPlace(url), { timeoutMs: TIMEOUT_MS, pictureOnly: true })
  if (!isSuccess(status)) throw new Error(`照片 ${status}`)
  rememberPhoto(url)
}

/**
 * When the free space isn't known, the disk counts as not full, and the download goes ahead.
 */
const isDiskFull = async () => ((await freeBytes()) ?? Number.POSITIVE_INFINITY) < LEFT_FREE_BYTES

/** Several workers take the items in turn until they are done or told to stop. */
async function inTurn<T>(items: readonly T[], workers: number, stop: () => boolean, work: (item: T) => Promise<void>) {
  let next = 0
  async function worker() {
    while (next < items.length && !stop()) {
      // Nothing is awaited between reading and raising `next`, so no two workers get the same
      // item.
      const item = items[next] as T
      next += 1
      // A rejection here would reject the whole round while other workers still ran, so `work` has
      // to catch its own errors.
      await work(item)
    }
  }
  await Promise.all(Array.from({ length: workers }, worker))
}

/** Never rejects: what didn't come is counted, and the next download asks for it again. */
export async function downloadPack(options: PackOptions) {
  const { line, zooms = OFFLINE_ZOOMS, photos = [], photosOnly = false, accessToken } = options
  const { onProgress = () => {}, shouldStop = () => false } = options
  // A route too long for a pack gives null, which becomes an empty list: its photos are still
  // fetched.
  const tiles = (!photosOnly && offlineTiles(line, zooms)) || []
  const count = () => Promise.all([tilesStatus(tiles), photoStatus(photos)])

  const [map, pictures] = await count()
  const total = map.total + pictures.total
  const sizeMb = toOneDecimal(map.sizeMb + pictures.sizeMb)
  let ready = map.ready + pictures.ready
  // Besides the count: why the tiles were given up before the end.
  const result = { failed: 0, serviceDown: false, diskFull: false, offline: false }
  const report = () => onProgress({ total, ready, sizeMb })
  report()

  // Counted across all tile workers in the order in which they finish; any tile that comes sets it
  // back to 0.
  let failuresInARow = 0
  const givesUp = () => result.serviceDown || result.diskFull || result.offline
  const isOver = () => shouldStop() || givesUp()

  async function onFailure(error: unknown) {
    result.failed += 1
    failuresInARow += 1
    // Asked first, since a full disk makes downloads fail as well and would otherwise be put down
    // to the service. After that, a 404 ends the tiles at once, while a 500 or a timeout only adds
    // to the row.
    if (await isDiskFull()) result.diskFull = true
    else if (error instanceof TileHttpError && isFatalTileStatus(error.status)) result.serviceDown = true
    else if (failuresInARow >= PACK_MAX_CONSECUTIVE_FAILURES) {
      if (isOnline()) result.serviceDown = true
      else result.offline = true
    }
  }

  const missingTiles = tiles.filter((tile) => !hasWholeTile(tile))
  // Asked only when something is missing, so a complete pack on a full phone doesn't report a full
  // disk.
  if (missingTiles.length > 0 && (await isDiskFull())) result.diskFull = true
  if (missingTiles.length > 0) await expectNewTiles()
  let sinceLook = 0
  await inTurn(missingTiles, TILE_WORKERS, isOver, async (tile) => {
    try {
      await downloadTile(tile, accessToken)
      ready += 1
      failuresInARow = 0
      sinceLook += 1
      // At the average size of a tile, 100 of them take about 3 MB, little beside the 100 MB that
      // are to stay free.
      if (sinceLook % 100 === 0 && (await isDiskFull())) result.diskFull = true
    } catch (error) {
      await onFailure(error)
    }
    report()
  })

  const missingPhotos = photos.filter((url) => !hasLocalPhoto(url))
  if (missingPhotos.length > 0 && (await isDiskFull())) result.diskFull = true
  // Neither `serviceDown` nor `offline` ends this round: photos are tried even when the tiles were
  // given up.
  await inTurn(
    missingPhotos,
    PHOTO_WORKERS,
    () => shouldStop() || result.diskFull,
    async (url) => {
      try {
        await downloadPhoto(url)
        ready += 1
      } catch {
        result.failed += 1
        if (await isDiskFull()) result.diskFull = true
      }
      report()
    },
  )

  if (!shouldStop()) {
    const [tilesNow, photosNow] = await count()
    const readyNow = tilesNow.ready + photosNow.ready
    // A part without items has no `actual`, so it must not keep the other from counting as
    // measured.
    const isMeasured = [tilesNow, photosNow].every((part) => part.total === 0 || part.actual)
    onProgress({
      total,
      ready: readyNow,
      sizeMb: toOneDecimal(tilesNow.sizeMb + photosNow.sizeMb),
      ...(readyNow >= total && isMeasured && { actual: true }),
    })
  }
  return result
}
