import { approxDistanceM, M_PER_DEGREE } from './distance'
import type { Position, TripPoint } from './exploreTrip'

// Where somebody is along a route, and when they have left it.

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

/**
 * Goes along a line with the nearest place on the way to each vertex, all in metres. This runs with every fix over
 * thousands of vertices, so that it makes nothing but numbers.
 */
function forSegments(
  line: readonly Position[],
  here: Position,
  visit: (alongM: number, offsetM: number, endOffsetM: number) => void,
): void {
  const perLng = M_PER_DEGREE * Math.cos((here.lat * Math.PI) / 180)
  let length = 0
  let fromX = 0
  let fromY = 0
  for (let index = 0; index < line.length; index += 1) {
    const { lat, lng } = line[index] as Position
    const x = (lng - here.lng) * perLng
    const y = (lat - here.lat) * M_PER_DEGREE
    if (index > 0) {
      const dx = x - fromX
      const dy = y - fromY
      const step = Math.sqrt(dx * dx + dy * dy)
      const part = step === 0 ? 0 : Math.max(0, Math.min(1, -(fromX * dx + fromY * dy) / (step * step)))
      const offsetM = Math.sqrt((fromX + part * dx) ** 2 + (fromY + part * dy) ** 2)
      visit(length + part * step, offsetM, Math.sqrt(x * x + y * y))
      length += step
    }
    fromX = x
    fromY = y
  }
}

/** The nearest place on a line; of two that are equally near the earlier one. */
export function locateOnLine(line: readonly Position[], here: Position): LineLocation | null {
  let best: LineLocation | null = null
  forSegments(line, here, (alongM, offsetM) => {
    if (!best || offsetM < best.offsetM) best = { alongM, offsetM }
  })
  return best
}

/** Who is no farther from the line walks along it. */
export const ON_THE_WAY_M = 60

/**
 * Where somebody is who has come so far along the line already. Where it passes a place more than once, as a loop does
 * at its start, the stretch counts that goes on from there.
 */
export function locateOnWay(line: readonly Position[], here: Position, walkedM: number): LineLocation | null {
  let best: LineLocation | null = null
  let stretch: LineLocation | null = null
  const endStretch = () => {
    if (stretch && (!best || Math.abs(stretch.alongM - walkedM) < Math.abs(best.alongM - walkedM))) best = stretch
    stretch = null
  }
  forSegments(line, here, (alongM, offsetM, endOffsetM) => {
    if (offsetM < ON_THE_WAY_M && (!stretch || offsetM < stretch.offsetM)) stretch = { alongM, offsetM }
    if (endOffsetM >= ON_THE_WAY_M) endStretch()
  })
  endStretch()
  return best ?? locateOnLine(line, here)
}

/** The place so many metres along a line. */
export function pointAtAlong(line: readonly Position[], alongM: number): Position | null {
  let length = 0
  for (const [index, to] of line.entries()) {
    const from = line[index - 1]
    if (!from) continue
    const step = approxDistanceM(from, to)
    if (step > 0 && length + step >= alongM) {
      const part = (alongM - length) / step
      return { lat: from.lat + part * (to.lat - from.lat), lng: from.lng + part * (to.lng - from.lng) }
    }
    length += step
  }
  return line.length < 2 ? null : (line.at(-1) ?? null)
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
  !previous ||
  approxDistanceM(previous.to, to) > REPLAN_MOVED_M ||
  approxDistanceM(previous.from, from) > REPLAN_MOVED_M
