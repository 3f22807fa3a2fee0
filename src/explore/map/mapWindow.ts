import type { Position } from '../exploreTrip'
import { type Pixel, project, TILE_SIZE, type Tile } from './tileMath'

// A map is drawn some way beyond its view and then only moved, until the view comes near the edge of what is drawn.
// What is drawn has its places on a sheet that stays the same for a long way, so that a move changes one number and a
// new window only adds and takes away at its edges.

/** The map is drawn anew after so many pixels. */
const CELL = 256

/** Sheets overlap: wherever the view is, its whole surroundings lie on one. */
export const SHEET_SIDE = 16_384
const SHEET_STEP = SHEET_SIDE / 2

/** All in pixels of its zoom, and the same object values for as long as nothing has to be drawn anew. */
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

export function windowAround(centre: Position, zoom: number, { width, height }: Size): MapWindow {
  const { x, y } = project(centre, zoom)
  const sheetOf = (place: number) => Math.round(place / SHEET_STEP - 1) * SHEET_STEP
  const cellOf = (place: number) => Math.floor(place / CELL) * CELL
  const sheetX = sheetOf(x)
  const sheetY = sheetOf(y)
  const left = cellOf(x) - sheetX - width / 2
  const top = cellOf(y) - sheetY - height / 2
  return { zoom, sheetX, sheetY, left, top, right: left + width + CELL, bottom: top + height + CELL }
}

export const windowKey = ({ zoom, sheetX, sheetY, left, top, right, bottom }: MapWindow): string =>
  [zoom, sheetX, sheetY, left, top, right, bottom].join()

/** Where the sheet has to be moved for a position to lie at its origin. */
export function sheetOffset({ sheetX, sheetY }: MapWindow, centre: Position, zoom: number): Pixel {
  const { x, y } = project(centre, zoom)
  return { x: sheetX - x, y: sheetY - y }
}

export interface PlacedTile extends Pixel {
  /** The column isn't wrapped in it: a narrow world shows the same tile several times. */
  key: string
  tile: Tile
}

/** The tiles of a window with their places on its sheet. */
export function tilesIn({ zoom, sheetX, sheetY, left, top, right, bottom }: MapWindow): PlacedTile[] {
  const across = 2 ** zoom
  const columnAt = (x: number) => Math.floor((sheetX + x) / TILE_SIZE)
  const rowAt = (y: number) => Math.floor((sheetY + y) / TILE_SIZE)
  const tiles: PlacedTile[] = []
  for (let column = columnAt(left); column <= columnAt(right); column += 1) {
    for (let row = Math.max(0, rowAt(top)); row <= Math.min(across - 1, rowAt(bottom)); row += 1) {
      tiles.push({
        key: `${zoom}/${column}/${row}`,
        tile: { z: zoom, x: ((column % across) + across) % across, y: row },
        x: column * TILE_SIZE - sheetX,
        y: row * TILE_SIZE - sheetY,
      })
    }
  }
  return tiles
}
