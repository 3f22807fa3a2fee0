import { levelTier } from './levelTiers'

// The ladder of levels as a climb: where its points, its ground and the walked part lie in the drawing space.

export const ALTITUDE_WIDTH = 350
export const ALTITUDE_HEIGHT = 200

const FIRST_X = 24
const CLIMB_WIDTH = ALTITUDE_WIDTH - 2 * FIRST_X
const BASE_Y = 168
const CLIMB_HEIGHT = 128
/** Above 1 the way gets steeper toward the top. */
const STEEPNESS = 1.3

const GROUND_LEFT_Y = 178
const GROUND_BOTTOM_Y = 182
/** How far the ground goes on rising behind the last point. */
const SUMMIT_SHOULDER = 6

export interface Spot {
  x: number
  y: number
}

export interface AltitudePoint extends Spot {
  level: number
}

export interface AltitudeWalk {
  d: string
  end: Spot
}

/** The levels of one tier, side by side. */
export interface AltitudeBand {
  name: string
  color: string
  x: number
  width: number
}

const oneDecimal = (value: number) => Math.round(value * 10) / 10

const line = (spots: Spot[]) => spots.map(({ x, y }, index) => `${index ? 'L' : 'M'}${x} ${y}`).join(' ')

export const altitudePoints = (levels: number[]): AltitudePoint[] =>
  levels.map((level, index) => {
    const way = levels.length > 1 ? index / (levels.length - 1) : 0
    return {
      level,
      x: oneDecimal(FIRST_X + way * CLIMB_WIDTH),
      y: oneDecimal(BASE_Y - way ** STEEPNESS * CLIMB_HEIGHT),
    }
  })

export const altitudeRoute = (points: AltitudePoint[]): string => line(points)

/** The ground under the route. */
export function altitudeArea(points: AltitudePoint[]): string {
  const last = points.at(-1)
  if (!last) return ''
  const outline = line([
    { x: 0, y: GROUND_LEFT_Y },
    ...points,
    { x: ALTITUDE_WIDTH, y: oneDecimal(last.y - SUMMIT_SHOULDER) },
    { x: ALTITUDE_WIDTH, y: GROUND_BOTTOM_Y },
    { x: 0, y: GROUND_BOTTOM_Y },
  ])
  return `${outline} Z`
}

/** The way from the first level to where the user stands; null while that is no way yet. */
export function altitudeWalked(points: AltitudePoint[], level: number, progress: number): AltitudeWalk | null {
  const own = points.findIndex((point) => point.level === level)
  const from = points[own]
  if (!from) return null
  const walk: Spot[] = points.slice(0, own + 1)
  const to = points[own + 1]
  const way = Math.min(1, Math.max(0, progress))
  if (to && way > 0) {
    walk.push({ x: oneDecimal(from.x + (to.x - from.x) * way), y: oneDecimal(from.y + (to.y - from.y) * way) })
  }
  const end = walk.at(-1)
  return end && walk.length > 1 ? { d: line(walk), end: { x: end.x, y: end.y } } : null
}

export function altitudeBands(points: AltitudePoint[]): AltitudeBand[] {
  const bands: AltitudeBand[] = []
  points.forEach((point, index) => {
    const before = points[index - 1]
    const after = points[index + 1]
    const start = before ? (before.x + point.x) / 2 : 0
    const end = after ? (point.x + after.x) / 2 : ALTITUDE_WIDTH
    const tier = levelTier(point.level)
    const band = bands.at(-1)
    if (band?.name === tier.name) band.width = oneDecimal(end - band.x)
    else bands.push({ name: tier.name, color: tier.fill[1], x: oneDecimal(start), width: oneDecimal(end - start) })
  })
  return bands
}

export function altitudeMarkerSize(level: number, ownLevel: number): number {
  if (level === ownLevel) return 46
  return level < ownLevel ? 24 : 22
}
