import type { TileSource } from '@/platform/pictures/TileImage'
import { fileSize } from '@/platform/storage/byteFiles'
import type { FilePlace } from '@/platform/storage/filePlace'
import { deleteFile, listFiles, readText, writeText } from '@/platform/storage/files'
import { listOf } from '@/server/readers'
import type { TilePlace } from '../map/tileMath'
import { tileUrl } from '../trip/tripApi'

// The map tiles that are kept on the phone. Which ones they are is read column by column and remembered, so that a map
// finds out about the few columns that it shows, however large its pack is.

/** The ground, and the texts over it. */
export const PACK_LAYERS = ['vec', 'cva'] as const
export type MapLayer = (typeof PACK_LAYERS)[number]

const TILES_FOLDER = 'explore-tiles'

type Column = Pick<TilePlace, 'z' | 'x'>

const folderOf = (layer: MapLayer, { z, x }: Column): FilePlace => `${TILES_FOLDER}/${layer}/${z}/${x}`

export const localTileUri = (layer: MapLayer, tile: TilePlace): FilePlace => `${folderOf(layer, tile)}/${tile.y}.png`

/** The rows that are there, by folder. */
const known = new Map<string, Set<number>>()
const beingRead = new Map<string, Promise<void>>()

async function readColumn(folder: string): Promise<void> {
  const names = await listFiles(folder).catch(() => null)
  // A folder that couldn't be read counts as empty this time, and is read again the next time.
  if (names)
    known.set(folder, new Set([...names.map((name) => Number.parseInt(name, 10)), ...(known.get(folder) ?? [])]))
  beingRead.delete(folder)
}

const foldersOf = (columns: Iterable<Column>): string[] => [
  ...new Set([...columns].flatMap((column) => PACK_LAYERS.map((layer) => folderOf(layer, column)))),
]

export const isColumnKnown = (layer: MapLayer, column: Column): boolean => known.has(folderOf(layer, column))

/** So many are read side by side; more would hold up what the user is doing. */
const READ_AT_ONCE = 16

/** Afterwards `hasLocalTile` can tell about these columns. Gives whether that is new. */
export async function lookUpColumns(columns: Iterable<Column>): Promise<boolean> {
  const unknown = foldersOf(columns).filter((folder) => !known.has(folder))
  for (let first = 0; first < unknown.length; first += READ_AT_ONCE) {
    const reads = unknown.slice(first, first + READ_AT_ONCE).map((folder) => {
      const read = beingRead.get(folder) ?? readColumn(folder)
      beingRead.set(folder, read)
      return read
    })
    await Promise.all(reads)
  }
  return unknown.length > 0
}

const CHECKED_FILE = `${TILES_FOLDER}/checked.json`

/** The folders in which every tile has its content. */
let checked: Promise<Set<string>> | null = null
let hasNewTiles = false

const readChecked = async () => {
  const text = await readText(CHECKED_FILE).catch(() => null)
  try {
    return new Set(listOf(JSON.parse(text ?? '[]')).map(String))
  } catch {
    return new Set<string>()
  }
}

/** To be called before tiles are written: the next start of the app looks through them. */
export async function expectNewTiles(): Promise<void> {
  hasNewTiles = true
  await deleteFile(CHECKED_FILE).catch(() => {})
}

/**
 * A battery that dies soon after a download leaves tiles without content. They count as missing from now on. Each folder
 * is looked through once, since asking for thousands of sizes takes its time.
 */
export async function dropEmptyTiles(columns: Iterable<Column>): Promise<void> {
  checked ??= readChecked()
  const done = await checked
  const folders = foldersOf(columns).filter((folder) => known.has(folder) && !done.has(folder))
  for (let first = 0; first < folders.length; first += READ_AT_ONCE) {
    await Promise.all(folders.slice(first, first + READ_AT_ONCE).map(dropEmptyIn))
  }
  for (const folder of folders) done.add(folder)
  if (folders.length > 0 && !hasNewTiles) await writeText(CHECKED_FILE, JSON.stringify([...done])).catch(() => {})
}

async function dropEmptyIn(folder: string): Promise<void> {
  const rows = known.get(folder)
  await Promise.all(
    [...(rows ?? [])].map(async (row) => {
      const place = `${folder}/${row}.png`
      if ((await sizeOf(place)) > 0) return
      rows?.delete(row)
      await deleteFile(place).catch(() => {})
    }),
  )
}

/** To be asked about columns that were looked up; for all others the answer is no. */
export const hasLocalTile = (layer: MapLayer, tile: TilePlace): boolean =>
  known.get(folderOf(layer, tile))?.has(tile.y) ?? false

export const hasWholeTile = (tile: TilePlace): boolean => PACK_LAYERS.every((layer) => hasLocalTile(layer, tile))

export function rememberTile(layer: MapLayer, tile: TilePlace): void {
  known.get(folderOf(layer, tile))?.add(tile.y)
}

/** For a tile that turned out damaged: from now on it is fetched, and the next pack brings it again. */
export function dropTile(layer: MapLayer, tile: TilePlace): void {
  known.get(folderOf(layer, tile))?.delete(tile.y)
  void deleteFile(localTileUri(layer, tile)).catch(() => {})
}

/** Null when the tile is neither here nor to be had. */
export function tileSource(layer: MapLayer, tile: TilePlace, token: string | null): TileSource | null {
  if (hasLocalTile(layer, tile)) return { place: localTileUri(layer, tile) }
  return token === null ? null : { url: tileUrl(layer, tile.z, tile.x, tile.y), token }
}

/** How far a coarser tile may be stretched. */
export const ANCESTOR_LEVELS = 4

/** The nearest coarser tile on the phone, how many times larger it is drawn, and which part of it covers this place. */
export function localAncestor(layer: MapLayer, { z, x, y }: TilePlace, levels = ANCESTOR_LEVELS) {
  for (let up = 1; up <= Math.min(levels, z); up += 1) {
    const scale = 2 ** up
    const tile = { z: z - up, x: Math.floor(x / scale), y: Math.floor(y / scale) }
    if (hasLocalTile(layer, tile)) return { tile, scale, col: x % scale, row: y % scale }
  }
  return null
}

export const sizeOf = async (place: FilePlace) => (await fileSize(place).catch(() => null)) ?? 0

export const sizeOfAll = async (places: readonly FilePlace[]): Promise<number> =>
  (await Promise.all(places.map(sizeOf))).reduce((sum, size) => sum + size, 0)

/** What tiles take in both layers, in bytes. A column that holds no others is measured at once. */
export async function tilesSize(tiles: readonly TilePlace[]): Promise<number> {
  const columns = new Map<string, TilePlace[]>()
  for (const tile of tiles) {
    const column = columns.get(`${tile.z}/${tile.x}`)
    if (column) column.push(tile)
    else columns.set(`${tile.z}/${tile.x}`, [tile])
  }
  let bytes = 0
  for (const layer of PACK_LAYERS) {
    for (const column of columns.values()) {
      const [first] = column
      if (!first) continue
      const folder = folderOf(layer, first)
      const places =
        known.get(folder)?.size === column.length ? [folder] : column.map((tile) => localTileUri(layer, tile))
      bytes += await sizeOfAll(places)
    }
  }
  return bytes
}
