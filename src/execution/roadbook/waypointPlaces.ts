import type { RoadbookItem } from '@/events/roadbook/roadbookDocument'
import type { GeoPoint } from '../geodesy'
import { oncePerRoadbook } from './oncePerRoadbook'
import { getWaypointCode, validationRadius, waypointItemKey } from './waypoints'

/** A waypoint that can be validated by position. */
export interface PlacedWaypoint extends GeoPoint {
  index: number
  key: string
  radiusM: number
}

const CELL_DEG = 0.01
/** Shorter than any degree of latitude, so that no circle is drawn too small. */
const METRES_PER_DEGREE = 110_000
/** A circle that would fill more cells than this is looked at from everywhere. */
const MOST_CELLS = 100

const cellOf = (degrees: number) => Math.floor(degrees / CELL_DEG)
const nameOf = (latCell: number, lngCell: number) => latCell * 100_000 + lngCell

export const isPlaced = ({ lat, lng }: RoadbookItem) => typeof lat === 'number' && typeof lng === 'number'

/** The positions of the waypoints that have coordinates, in roadbook order. */
export const placedWaypointIndexes = oncePerRoadbook((items) =>
  items.flatMap((item, index) => (isPlaced(item) && getWaypointCode(item) !== null ? [index] : [])),
)

/** The cells of the map that a waypoint's circle touches; null when they are too many, or the map is bent there. */
function cellsOf({ lat, lng, radiusM }: PlacedWaypoint): number[] | null {
  const north = radiusM / METRES_PER_DEGREE
  const east = north / Math.cos(((Math.abs(lat) + north) * Math.PI) / 180)
  if (Math.abs(lat) + north > 85 || Math.abs(lng) + east > 179.9) return null
  const [south, top, west, right] = [cellOf(lat - north), cellOf(lat + north), cellOf(lng - east), cellOf(lng + east)]
  if ((top - south + 1) * (right - west + 1) > MOST_CELLS) return null
  const cells: number[] = []
  for (let row = south; row <= top; row += 1) {
    for (let column = west; column <= right; column += 1) cells.push(nameOf(row, column))
  }
  return cells
}

const mapOf = oncePerRoadbook((items) => {
  const byIndex = new Map<number, PlacedWaypoint>()
  const byCell = new Map<number, PlacedWaypoint[]>()
  const everywhere: PlacedWaypoint[] = []
  for (const index of placedWaypointIndexes(items)) {
    const item = items[index] as RoadbookItem
    const radiusM = validationRadius(item)
    if (radiusM === null) continue
    const waypoint = { index, key: waypointItemKey(item), lat: item.lat, lng: item.lng, radiusM }
    byIndex.set(index, waypoint)
    const cells = cellsOf(waypoint)
    if (!cells) everywhere.push(waypoint)
    for (const cell of cells ?? []) byCell.set(cell, [...(byCell.get(cell) ?? []), waypoint])
  }
  return { byIndex, byCell, everywhere }
})

/** The waypoints whose circle may hold a place. */
export function waypointsAround(items: readonly RoadbookItem[], { lat, lng }: GeoPoint): PlacedWaypoint[] {
  const { byCell, everywhere } = mapOf(items)
  const near = byCell.get(nameOf(cellOf(lat), cellOf(lng))) ?? []
  return everywhere.length > 0 ? [...near, ...everywhere] : near
}

export const waypointAt = (items: readonly RoadbookItem[], index: number): PlacedWaypoint | undefined =>
  mapOf(items).byIndex.get(index)

/** The waypoints up to a distance of the roadbook, in its order. */
export const waypointsBefore = (items: readonly RoadbookItem[], distanceM: number): PlacedWaypoint[] =>
  [...mapOf(items).byIndex.values()].filter(({ index }) => (items[index]?.distanceM ?? Infinity) <= distanceM)
