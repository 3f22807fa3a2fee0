import type { Position, TripPoint } from '../exploreTrip'
import { straightM } from './targets'

// Where somebody is along a route, and when they have left it.

const M_PER_DEGREE = 111_320

/** Farther than this from its line the user is off the route. */
export const OFF_ROUTE_M = 100

/** From here on a way back to the route is worth planning. */
export const REPLAN_OFF_ROUTE_M = 300

/** A planned way holds until one of its ends has moved this far. */
export const REPLAN_MOVED_M = 200

/** The roadbook's list keeps a place in view until it lies so far behind. */
const PASSED_M = 15

/** Who stands no farther than this from the beginning of the line hasn't set off yet. */
const AT_THE_START_M = 60

export interface LineLocation {
  alongM: number
  offsetM: number
}

/** The nearest place on a line; of two that are equally near the earlier one. */
export function locateOnLine(line: readonly Position[], here: Position): LineLocation | null {
  if (line.length < 2) return null
  const perLng = M_PER_DEGREE * Math.cos((here.lat * Math.PI) / 180)
  const hereX = here.lng * perLng
  const hereY = here.lat * M_PER_DEGREE
  let before: { x: number; y: number } | null = null
  let length = 0
  const best: LineLocation = { alongM: 0, offsetM: Number.POSITIVE_INFINITY }
  for (const { lat, lng } of line) {
    const x = lng * perLng
    const y = lat * M_PER_DEGREE
    if (before) {
      const dx = x - before.x
      const dy = y - before.y
      const step = Math.hypot(dx, dy)
      const foot = step === 0 ? 0 : ((hereX - before.x) * dx + (hereY - before.y) * dy) / (step * step)
      const part = Math.max(0, Math.min(1, foot))
      const away = Math.hypot(before.x + part * dx - hereX, before.y + part * dy - hereY)
      if (away < best.offsetM) {
        best.alongM = length + part * step
        best.offsetM = away
      }
      length += step
    }
    before = { x, y }
  }
  return best
}

export function offRouteM(line: readonly Position[], here: Position | null): number | null {
  const offsetM = here && locateOnLine(line, here)?.offsetM
  return offsetM && offsetM > OFF_ROUTE_M ? offsetM : null
}

/** The point that the roadbook's list keeps in view. */
export function roadbookFollowKey(
  points: readonly Pick<TripPoint, 'pointKey' | 'alongM'>[],
  walkedAlongM: number | null,
  offsetM: number | null,
): string | null {
  const notOnTheWay = walkedAlongM === null || (walkedAlongM <= 0 && (offsetM === null || offsetM > AT_THE_START_M))
  const followed = notOnTheWay
    ? points[0]
    : (points.find(({ alongM }) => alongM !== null && alongM >= walkedAlongM - PASSED_M) ?? points.at(-1))
  return followed?.pointKey ?? null
}

export interface PlanEnds {
  from: Position
  to: Position
}

export const shouldReplan = (previous: PlanEnds | null, from: Position, to: Position): boolean =>
  !previous || straightM(previous.to, to) > REPLAN_MOVED_M || straightM(previous.from, from) > REPLAN_MOVED_M
