import { boundsOf, expandBounds, type TilePlace, tilesFor } from '../map/tileMath'
import { approxDistanceM } from '../trip/distance'
import type { Position, TravelMode } from '../trip/exploreTrip'

// Which tiles a map pack holds: those of a corridor along the route.

export const OFFLINE_ZOOMS: readonly number[] = [12, 13, 14, 15, 16]
/** Whoever drives looks less closely and goes farther. @public */
export const OFFLINE_ZOOMS_DRIVE: readonly number[] = [12, 13, 14, 15]

/** How far the corridor reaches to both sides. @public */
export const OFFLINE_BUFFER_M = 500

/** What one tile takes in both layers, on average. @public */
export const BYTES_PER_TILE_PAIR = 32_768

/** A route that wants more, such as one with a vertex on another continent, gets no pack. */
export const MAX_PACK_TILES = 20_000

/** The corridor is made of boxes around pieces of this length. */
const PIECE_M = 2000

export const offlineZoomsFor = (mode: TravelMode): readonly number[] =>
  mode === 'drive' ? OFFLINE_ZOOMS_DRIVE : OFFLINE_ZOOMS

/** In megabytes with one decimal. */
export const estimatePackMb = (tileCount: number): number =>
  Math.round((tileCount * BYTES_PER_TILE_PAIR) / 1024 / 102.4) / 10

/** Even an endless way ends, with more pieces than a pack may hold. */
const MOST_STEPS = 2 * MAX_PACK_TILES

/** Between far vertices there are steps, so that no box grows beyond its piece. */
function* inSteps(line: readonly Position[]): Generator<Position> {
  let before: Position | null = null
  for (const vertex of line) {
    const steps = before ? Math.min(MOST_STEPS, Math.ceil(approxDistanceM(before, vertex) / PIECE_M)) : 0
    for (let step = 1; before && step < steps; step += 1) {
      const part = step / steps
      yield {
        lat: before.lat + (vertex.lat - before.lat) * part,
        lng: before.lng + (vertex.lng - before.lng) * part,
      }
    }
    yield vertex
    before = vertex
  }
}

/** Neighbouring pieces share a vertex. */
function* piecesOf(line: readonly Position[]): Generator<Position[]> {
  let piece: Position[] = []
  let length = 0
  for (const vertex of inSteps(line)) {
    const last = piece.at(-1)
    length += last ? approxDistanceM(last, vertex) : 0
    piece.push(vertex)
    if (length < PIECE_M) continue
    yield piece
    piece = [vertex]
    length = 0
  }
  if (piece.length > 0) yield piece
}

/** Each tile once, by zoom and then along the route; null when they are more than a pack may hold. */
export function offlineTiles(
  line: readonly Position[],
  zooms = OFFLINE_ZOOMS,
  marginM = OFFLINE_BUFFER_M,
): TilePlace[] | null {
  // Each piece has at least one tile of its own, so that a line with too many pieces need not even be cut.
  const lengthM = line.reduce((sum, vertex, index) => sum + approxDistanceM(line[index - 1] ?? vertex, vertex), 0)
  if (lengthM / PIECE_M > MAX_PACK_TILES) return null
  const boxes = []
  for (const piece of piecesOf(line)) {
    const bounds = boundsOf(piece)
    if (bounds) boxes.push(expandBounds(bounds, marginM))
  }
  const tiles: TilePlace[] = []
  for (const zoom of zooms) {
    const seen = new Set<number>()
    for (const box of boxes) {
      for (const tile of tilesFor(box, zoom)) {
        const place = tile.x * 2 ** zoom + tile.y
        if (seen.has(place)) continue
        seen.add(place)
        tiles.push(tile)
      }
      if (tiles.length > MAX_PACK_TILES) return null
    }
  }
  return tiles
}
