import { approxDistanceM, M_PER_DEGREE, straightM } from './distance'
import type { Position, TripPoint } from './exploreTrip'
import { START_RADIUS_M } from './targets'

// Where somebody is along a route, and when they have left it.

/** Farther than this from its line the user is off the route. */
export const OFF_ROUTE_M = 100

/** From here on a way back to the route is worth planning. */
export const REPLAN_OFF_ROUTE_M = 300

/** A planned way holds until one of its ends has moved this far. @public */
export const REPLAN_MOVED_M = 200

/** A point counts as passed when it lies so far behind. */
export const PASSED_M = 15

/** Somebody who is no farther than this from the beginning of the line hasn't set off yet. */
const AT_THE_START_M = 60

export interface LineLocation {
  alongM: number
  offsetM: number
}

const metresPerLng = (lat: number) => M_PER_DEGREE * Math.cos((lat * Math.PI) / 180)

/**
 * Goes along a line with the nearest place on the way to each vertex, all in metres, and where the segment leads: so far
 * north and so far east. This runs with every fix over thousands of vertices, so that it makes nothing but numbers.
 * `perLng` is the length of a degree of longitude; left out, each segment is measured with its own.
 */
function forSegments(
  line: readonly Position[],
  here: Position,
  visit: (alongM: number, offsetM: number, endOffsetM: number, northM: number, eastM: number) => void,
  perLng?: number,
): void {
  let length = 0
  for (let index = 1; index < line.length; index += 1) {
    const from = line[index - 1] as Position
    const to = line[index] as Position
    const scale = perLng ?? metresPerLng((from.lat + to.lat) / 2)
    const fromX = (from.lng - here.lng) * scale
    const fromY = (from.lat - here.lat) * M_PER_DEGREE
    const x = (to.lng - here.lng) * scale
    const y = (to.lat - here.lat) * M_PER_DEGREE
    const dx = x - fromX
    const dy = y - fromY
    const step = Math.sqrt(dx * dx + dy * dy)
    const part = step === 0 ? 0 : Math.max(0, Math.min(1, -(fromX * dx + fromY * dy) / (step * step)))
    const offsetM = Math.sqrt((fromX + part * dx) ** 2 + (fromY + part * dy) ** 2)
    visit(length + part * step, offsetM, Math.sqrt(x * x + y * y), dy, dx)
    length += step
  }
}

function nearestOf(line: readonly Position[], here: Position, perLng?: number): LineLocation | null {
  let best: LineLocation | null = null
  const visit = (alongM: number, offsetM: number) => {
    if (!best || offsetM < best.offsetM) best = { alongM, offsetM }
  }
  forSegments(line, here, visit, perLng)
  return best
}

/** The nearest place on a line; of two that are equally near the earlier one. */
export const locateOnLine = (line: readonly Position[], here: Position): LineLocation | null =>
  nearestOf(line, here, metresPerLng(here.lat))

/** Somebody who is no farther than this from the line is walking along it. */
export const ON_THE_WAY_M = 60

/** A line may come by a place several times. This is one of them, at its nearest. */
interface LinePass extends LineLocation {
  /** Where the line leads to there, clockwise from north. */
  courseDeg: number
}

/** All times that a line comes by, in its order. */
export function passesBy(line: readonly Position[], here: Position): LinePass[] {
  const passes: LinePass[] = []
  let pass: LinePass | null = null
  forSegments(line, here, (alongM, offsetM, endOffsetM, northM, eastM) => {
    if (offsetM < ON_THE_WAY_M && (!pass || offsetM < pass.offsetM)) {
      pass = { alongM, offsetM, courseDeg: (Math.atan2(eastM, northM) * 180) / Math.PI }
    }
    if (endOffsetM < ON_THE_WAY_M || !pass) return
    passes.push(pass)
    pass = null
  })
  if (pass) passes.push(pass)
  // A loop may be begun from beside its last stretch.
  const [start] = line
  const startM = start ? approxDistanceM(start, here) : 0
  const isOnlyLater = passes.length > 0 && passes.every(({ alongM }) => alongM > START_RADIUS_M)
  if (isOnlyLater && startM <= START_RADIUS_M) passes.unshift({ alongM: 0, offsetM: startM, courseDeg: 0 })
  return passes
}

/**
 * The pass at which somebody is who has come so far. Whoever turns round just before the end of a road is on the way
 * back: of two passes that are about as near, the later one counts.
 */
export function passAfter<T extends LineLocation>(passes: readonly T[], reachedM: number): T | null {
  const awayM = ({ alongM }: T) => Math.abs(alongM - reachedM)
  const least = Math.min(...passes.map(awayM))
  const nearest = passes.find((pass) => awayM(pass) === least) ?? null
  const hasTurned = nearest !== null && nearest.alongM < reachedM - ON_THE_WAY_M
  return hasTurned ? (passes.findLast((pass) => awayM(pass) <= least + 2 * ON_THE_WAY_M) ?? null) : nearest
}

/**
 * Where somebody is who has come so far along the line already. Where it passes a place more than once, as a loop does
 * at its start, the stretch counts that goes on from there.
 */
export function locateOnWay(line: readonly Position[], here: Position, reachedM: number): LineLocation | null {
  const pass = passAfter(passesBy(line, here), reachedM)
  return pass ? { alongM: pass.alongM, offsetM: pass.offsetM } : nearestOf(line, here)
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
  !previous || straightM(previous.to, to) > REPLAN_MOVED_M || straightM(previous.from, from) > REPLAN_MOVED_M
