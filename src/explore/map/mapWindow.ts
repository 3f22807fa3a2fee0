import type { Position } from '../trip/exploreTrip'
import { type Pixel, project, TILE_SIZE, type TilePlace } from './tileMath'

// What is drawn of a map are whole tiles, as many as cover the view: the window. They lie on a sheet that stays the same
// for a long way. A drag only moves the sheet; where other tiles come into view, some are added and others taken away.

/** Sheets overlap: wherever the view is, its whole surroundings lie on one. */
export const SHEET_SIDE = 16_384
const SHEET_STEP = SHEET_SIDE / 2

/** In pixels of its zoom. */
export interface MapWindow {
  zoom: number
  /** Where the sheet begins in the world. */
  sheetX: number
  sheetY: number
  /** The drawn part, on the sheet. */
  left: number
  top: number
  right: number
  bottom: number
}

export interface Size {
  width: number
  height: number
}

/** How much has to be drawn. A map that is turned has to cover the view in every direction. */
export function drawnSize({ width, height }: Size, isTurned: boolean): Size {
  if (!isTurned) return { width, height }
  const diagonal = Math.ceil(Math.hypot(width, height))
  return { width: diagonal, height: diagonal }
}

export function windowAround(centre: Position, zoom: number, { width, height }: Size): MapWindow {
  const { x, y } = project(centre, zoom)
  const sheetOf = (place: number) => Math.round(place / SHEET_STEP - 1) * SHEET_STEP
  const sheetX = sheetOf(x)
  const sheetY = sheetOf(y)
  const before = (place: number) => Math.floor(place / TILE_SIZE) * TILE_SIZE
  return {
    zoom,
    sheetX,
    sheetY,
    left: before(x - width / 2) - sheetX,
    top: before(y - height / 2) - sheetY,
    right: before(x + width / 2) + TILE_SIZE - sheetX,
    bottom: before(y + height / 2) + TILE_SIZE - sheetY,
  }
}

export const windowKey = ({ zoom, sheetX, sheetY, left, top, right, bottom }: MapWindow): string =>
  [zoom, sheetX, sheetY, left, top, right, bottom].join()

/** Where the sheet has to be moved for a position to lie at its origin. */
export function sheetOffset(
  { zoom, sheetX, sheetY }: Pick<MapWindow, 'zoom' | 'sheetX' | 'sheetY'>,
  centre: Position,
): Pixel {
  const { x, y } = project(centre, zoom)
  return { x: sheetX - x, y: sheetY - y }
}

/** The window in pieces that are no larger than this, which lie where they lay when the window moves on. */
export function piecesOf(window: MapWindow, largest: number): MapWindow[] {
  if (window.right - window.left <= largest && window.bottom - window.top <= largest) return [window]
  const pieces: MapWindow[] = []
  for (let { left } = window; left < window.right; left += largest) {
    for (let { top } = window; top < window.bottom; top += largest) {
      pieces.push({ ...window, left, top, right: left + largest, bottom: top + largest })
    }
  }
  return pieces
}

export interface PlacedTile extends Pixel {
  /** Another one for each place: a narrow world shows the same tile several times. */
  key: string
  tile: TilePlace
}

/** The tiles of a window with their places on its sheet. */
export function tilesIn({ zoom, sheetX, sheetY, left, top, right, bottom }: MapWindow): PlacedTile[] {
  const across = 2 ** zoom
  const tiles: PlacedTile[] = []
  for (let x = left; x < right; x += TILE_SIZE) {
    for (let y = top; y < bottom; y += TILE_SIZE) {
      const column = (sheetX + x) / TILE_SIZE
      const row = (sheetY + y) / TILE_SIZE
      if (row < 0 || row >= across) continue
      const tile = { z: zoom, x: ((column % across) + across) % across, y: row }
      tiles.push({ key: `${zoom}/${column}/${row}`, tile, x, y })
    }
  }
  return tiles
}
