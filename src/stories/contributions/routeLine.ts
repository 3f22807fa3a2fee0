import { distanceMeters } from '@/execution/geodesy'
import { listOf } from '@/server/readers'
import { kilometres } from '@/ui/texts/distance'

/** Longitude first, in degrees, as the server writes it. */
export type LinePoint = [lng: number, lat: number]

/** @public */
export const UPLOAD_MAX_POINTS = 5000

/** As many points of a long line, evenly chosen, with both ends. */
export function decimate(line: LinePoint[], most = UPLOAD_MAX_POINTS): LinePoint[] {
  if (line.length <= most) return line
  const step = (line.length - 1) / (most - 1)
  return Array.from(
    { length: most },
    (_, i) => line[i === most - 1 ? line.length - 1 : Math.round(i * step)] as LinePoint,
  )
}

export const lineLength = (line: readonly LinePoint[]): number =>
  line.reduce(
    (sum, point, i) => sum + (i > 0 ? distanceMeters(placeOf(line[i - 1] as LinePoint), placeOf(point)) : 0),
    0,
  )

const placeOf = ([lng, lat]: LinePoint) => ({ lat, lng })

/** Whole kilometres from ten on. */
export const formatKm = (metres: number | null): string =>
  metres === null ? '' : `${kilometres(metres, metres < 10_000 ? 1 : 0)} 公里`

const isLinePoint = (value: unknown): value is LinePoint =>
  Array.isArray(value) && Number.isFinite(value[0]) && Number.isFinite(value[1])

export const parseLine = (value: unknown): LinePoint[] =>
  listOf(value)
    .filter(isLinePoint)
    .map(([lng, lat]) => [lng, lat])

/** The points of a line, fitted into a box with the north up; none for a line that shows nothing. */
export function shapePoints(line: readonly LinePoint[], width: number, height: number, margin = 4): [number, number][] {
  if (line.length < 2) return []
  const squeeze = Math.cos((line.reduce((sum, [, lat]) => sum + lat, 0) / line.length / 180) * Math.PI)
  let [west, east, south, north] = [Infinity, -Infinity, Infinity, -Infinity]
  for (const [lng, lat] of line) {
    const x = lng * squeeze
    west = Math.min(west, x)
    east = Math.max(east, x)
    south = Math.min(south, lat)
    north = Math.max(north, lat)
  }
  const span = Math.max(east - west, north - south) || 1e-9
  const scale = Math.min(width - 2 * margin, height - 2 * margin) / span
  const left = (width - (east - west) * scale) / 2
  const top = (height - (north - south) * scale) / 2
  return line.map(([lng, lat]) => [left + (lng * squeeze - west) * scale, top + (north - lat) * scale])
}

/** The same points as the path of a vector drawing. */
export const shapePath = (line: readonly LinePoint[], width: number, height: number, margin = 4): string =>
  shapePoints(line, width, height, margin)
    .map(([x, y], i) => `${i ? 'L' : 'M'}${x.toFixed(1)} ${y.toFixed(1)}`)
    .join(' ')
