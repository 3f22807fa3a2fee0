/*
 * Converts between positions and world pixels, and derives bounds, zooms and tile lists from that.
 * A world is 256 * 2 ** zoom pixels wide and high, so pixels of one zoom become those of another
 * by a power of two; the route code relies on this when it projects once at zoom 0 and scales
 * afterwards. Bounds are plain minima and maxima of degrees and don't wrap at 180.
 */
import { M_PER_DEGREE } from '../trip/distance'
import type { Position } from '../trip/exploreTrip'

// Positions, pixels and tiles of a map in Web Mercator, its rows counted from the north.

/** Edge of a tile in pixels. */
export const TILE_SIZE = 256
export const MIN_ZOOM = 3
export const MAX_ZOOM = 18

/**
 * Here Web Mercator's world becomes a square. Nearer to the poles y would grow without limit.
 */
const MAX_LATITUDE = 85.05112878
const EQUATOR_M = 40_075_016.686

export interface Pixel {
  x: number
  y: number
}

export interface TilePlace extends Pixel {
  z: number
}

export interface Bounds {
  west: number
  south: number
  east: number
  north: number
}

const radians = (degrees: number) => (degrees * Math.PI) / 180
const degrees = (angle: number) => (angle * 180) / Math.PI
const worldSize = (zoom: number) => TILE_SIZE * 2 ** zoom

export function project({ lat, lng }: Position, zoom: number): Pixel {
  const size = worldSize(zoom)
  // Without the clamp a latitude of 90 would divide by zero below. Longitude isn't clamped, so x
  // may lie outside the world.
  const sine = Math.sin(radians(Math.max(-MAX_LATITUDE, Math.min(MAX_LATITUDE, lat))))
  return {
    x: ((lng + 180) / 360) * size,
    y: (0.5 - Math.log((1 + sine) / (1 - sine)) / (4 * Math.PI)) * size,
  }
}

export function unproject({ x, y }: Pixel, zoom: number): Position {
  const size = worldSize(zoom)
  return { lat: degrees(Math.atan(Math.sinh(Math.PI - (2 * Math.PI * y) / size))), lng: (x / size) * 360 - 180 }
}

export const metersPerPixel = (latitude: number, zoom: number): number =>
  (EQUATOR_M * Math.cos(radians(latitude))) / worldSize(zoom)

export function boundsOf(positions: readonly Position[]): Bounds | null {
  if (positions.length === 0) return null
  const bounds = { west: Infinity, south: Infinity, east: -Infinity, north: -Infinity }
  for (const { lat, lng } of positions) {
    bounds.west = Math.min(bounds.west, lng)
    bounds.east = Math.max(bounds.east, lng)
    bounds.south = Math.min(bounds.south, lat)
    bounds.north = Math.max(bounds.north, lat)
  }
  return bounds
}

export function expandBounds({ west, south, east, north }: Bounds, metres: number): Bounds {
  const up = metres / M_PER_DEGREE
  // A degree of longitude shrinks with the cosine of the latitude. The floor of 0.2 keeps the
  // margin at no more than five times the one north and south.
  const aside = up / Math.max(0.2, Math.cos(radians((south + north) / 2)))
  return { west: west - aside, south: south - up, east: east + aside, north: north + up }
}

export const centerOf = ({ west, south, east, north }: Bounds): Position => ({
  lng: (west + east) / 2,
  lat: (south + north) / 2,
})

/** The closest zoom at which all of the bounds can be seen. */
export function fitZoom(bounds: Bounds, width: number, height: number, padding = 24): number {
  // A view that has no size yet gets a middling zoom instead of the farthest one.
  if (width <= 0 || height <= 0) return 15
  for (let zoom = MAX_ZOOM; zoom > MIN_ZOOM; zoom -= 1) {
    const corner = project({ lat: bounds.north, lng: bounds.west }, zoom)
    const opposite = project({ lat: bounds.south, lng: bounds.east }, zoom)
    if (opposite.x - corner.x <= width - 2 * padding && opposite.y - corner.y <= height - 2 * padding) return zoom
  }
  // Returned without a check: the bounds may be larger than the view even here.
  return MIN_ZOOM
}

export function tilesFor(bounds: Bounds, zoom: number): TilePlace[] {
  const at = (position: Position): Pixel => {
    const { x, y } = project(position, zoom)
    // Keeps to existing tiles, such as 0 to 7 at zoom 3, so an edge beyond the world ends at its
    // last tile instead of wrapping.
    const clamp = (value: number) => Math.max(0, Math.min(2 ** zoom - 1, Math.floor(value / TILE_SIZE)))
    return { x: clamp(x), y: clamp(y) }
  }
  // Rows count from the north, so the north-west corner has the smallest x and y.
  const first = at({ lat: bounds.north, lng: bounds.west })
  const last = at({ lat: bounds.south, lng: bounds.east })
  const tiles: TilePlace[] = []
  for (let x = first.x; x <= last.x; x += 1) {
    for (let y = first.y; y <= last.y; y += 1) tiles.push({ z: zoom, x, y })
  }
  return tiles
}

export const tileKey = ({ z, x, y }: TilePlace): string => `${z}/${x}/${y}`
