import { MAX_VIA } from '../draftChecks'
import { type RouteDraft, type RoutePlace, regionFromPlace } from '../routeDraft'
import { decimate, lineLength } from '../routeLine'
import type { PlannedLine } from '../submissionApi'

export const MAX_PLACES = MAX_VIA + 2

export function roleOf(index: number, count: number): string {
  if (index === 0) return '起点'
  return index === count - 1 ? '终点' : `途经 ${index}`
}

/** Other places need another line. The first one names the region, if nobody has. */
export const withPlaces = (draft: RouteDraft, places: RoutePlace[]): Partial<RouteDraft> => ({
  places,
  line: [],
  distanceM: null,
  ...(draft.region === '' && { region: regionFromPlace(places[0]) }),
})

export function movePlace(places: RoutePlace[], index: number, step: -1 | 1): RoutePlace[] {
  const [moved, neighbour] = [places[index], places[index + step]]
  if (!moved || !neighbour) return places
  return places.map((place, at) => (at === index ? neighbour : at === index + step ? moved : place))
}

const SHORTEST_MINUTES = 5

/** What a planned line changes in the draft. Its time counts where the user gave none. */
export const withPlan = (
  { places, durationMinutes }: RouteDraft,
  { line, distanceM, durationS }: PlannedLine,
): Partial<RouteDraft> => ({
  line: decimate(line),
  distanceM: distanceM || Math.round(lineLength(line)),
  durationMinutes: durationMinutes ?? (durationS ? Math.max(SHORTEST_MINUTES, Math.round(durationS / 60)) : null),
  sourceLabel: `${places.length} 个地点，平台生成`,
})
