import { distanceTo } from './distance'
import type { ExploreTrip, Position, TripPoint } from './exploreTrip'

// Which points of a trip are to be visited, which one comes next and which one has been reached.

/** Within this distance the next target counts as near. It may lie so far behind the walked distance. @public */
export const APPROACH_M = 200

/** A fix may be this much worse than the point's radius allows. @public */
export const ACCURACY_ALLOWANCE_M = 40

/** Within this distance of its start a route can be begun. */
export const START_RADIUS_M = 100

export type Checked = ReadonlySet<string>

type Points = Pick<ExploreTrip, 'points'>

export const isTarget = ({ kind, checkin }: Pick<TripPoint, 'kind' | 'checkin'>): boolean =>
  kind === 'point' && checkin !== 'none'

export const targetsOf = ({ points }: Points): TripPoint[] => points.filter(isTarget)

/** The points that give a stamp. */
export const stampsOf = (trip: Points): TripPoint[] => targetsOf(trip).filter(({ symbol }) => symbol?.shape === 'stamp')

export const finishPoint = ({ points }: Points): TripPoint | null =>
  points.findLast(({ kind }) => kind === 'point') ?? null

export function startOf({
  line,
  points,
  startName,
}: Pick<ExploreTrip, 'line' | 'points' | 'startName'>): (Position & { name: string }) | null {
  const first = points.find(({ kind }) => kind === 'point')
  const start = line[0] ?? first
  return start ? { lat: start.lat, lng: start.lng, name: startName || first?.name || '起点' } : null
}

/** The item with the lowest measure; of several the first one. */
function lowest<T>(items: readonly T[], measure: (item: T) => number): T | null {
  let best: { item: T; value: number } | null = null
  for (const item of items) {
    const value = measure(item)
    if (!best || value < best.value) best = { item, value }
  }
  return best?.item ?? null
}

export function nextTarget(
  trip: Points,
  checked: Checked,
  walkedAlongM: number | null,
  here: Position | null,
): TripPoint | null {
  const left = targetsOf(trip).filter(({ pointKey }) => !checked.has(pointKey))
  if (walkedAlongM !== null) {
    const ahead = left.filter(({ alongM }) => alongM === null || alongM >= walkedAlongM - APPROACH_M)
    if (ahead.length > 0) return lowest(ahead, ({ alongM }) => alongM ?? 0)
  }
  return here ? lowest(left, (point) => distanceTo(point, here)) : (left[0] ?? null)
}

/** Whether a check-in at the point counts from here. */
export function isAtPoint(point: TripPoint, here: Position, accuracyM: number | null): boolean {
  const allowance = Math.max(0, Math.min(ACCURACY_ALLOWANCE_M, accuracyM ?? 0))
  return distanceTo(point, here) <= point.radiusM + allowance
}

export interface ApproachResult {
  kind: 'arrived' | 'near'
  point: TripPoint
  distanceM: number
}

export function approachOf(from: {
  trip: Points
  here: Position | null
  accuracyM: number | null
  checked: Checked
  next: TripPoint | null
}): ApproachResult | null {
  const { trip, here, accuracyM, checked, next } = from
  if (!here) return null
  const reached = targetsOf(trip).filter((point) => !checked.has(point.pointKey) && isAtPoint(point, here, accuracyM))
  const nearest = lowest(reached, (point) => distanceTo(point, here))
  if (nearest) return { kind: 'arrived', point: nearest, distanceM: distanceTo(nearest, here) }
  if (!next || distanceTo(next, here) > APPROACH_M) return null
  return { kind: 'near', point: next, distanceM: distanceTo(next, here) }
}

const CLOSING_WORDS = /闭馆|休息|不开放|关闭|闭园/
const WEEKDAYS = '日一二三四五六'

/** The points whose closing text writes out the date's weekday. A span of days names its first and its last only. */
export function closedToday<T extends { closedText: string }>(points: readonly T[], date: Date): T[] {
  const day = WEEKDAYS[date.getDay()]
  const named = new RegExp(`(周|星期|礼拜)[一二三四五六日天、和及至到-]*${day}`)
  const alsoSunday = /(周|星期|礼拜)[一二三四五六、和及]*天/
  return points.filter(
    ({ closedText }) =>
      CLOSING_WORDS.test(closedText) &&
      (named.test(closedText) || (date.getDay() === 0 && alsoSunday.test(closedText))),
  )
}
