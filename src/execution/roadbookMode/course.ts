/*
 * Answers questions about the way ahead from the boxes of a roadbook and the keys of those passed.
 * `courseWaypoints` reduces the boxes to the waypoints, and both the count and the choice of the
 * next target build on that list. The target goes on to `navigateTo`, which joins it with the
 * car's position. Its `index` points into the full list of boxes, so the same `items` must be
 * given to both.
 */
import type { RoadbookItem } from '@/events/roadbook/roadbookDocument'
import { numberOrNull } from '@/server/readers'
import type { GeoPoint } from '../geodesy'
import { resolveFinish } from '../roadbook/finish'
import { resolveWaypointNavigation, type WaypointNavigation } from '../roadbook/navigation'
import { oncePerRoadbook } from '../roadbook/oncePerRoadbook'
import { isContinuousNavigationTarget } from '../roadbook/speedZones'
import { buildWaypointOrdinals, waypointItemKey } from '../roadbook/waypoints'

// What the crew has to know about the way ahead.

export const waypointOrdinals = oncePerRoadbook((items) => buildWaypointOrdinals([...items]))

export const courseWaypoints = oncePerRoadbook((items) => {
  const ordinals = waypointOrdinals(items)
  // Boxes without an ordinal are no waypoints and drop out. `index` stays the place among all
  // boxes.
  return items.flatMap((item, index) => {
    const ordinal = ordinals.get(item.seqNo)
    return ordinal === undefined ? [] : [{ index, key: waypointItemKey(item), ordinal }]
  })
})

export function countValidated(items: readonly RoadbookItem[], passedItemIds: string[]): number {
  // Counting goes over the waypoints, so a key that is listed twice counts once, and a passed box
  // that is no waypoint doesn't count.
  const passed = new Set(passedItemIds)
  return courseWaypoints(items).filter(({ key }) => passed.has(key)).length
}

/** The next waypoint that can still be passed. */
export function nextTarget(items: readonly RoadbookItem[], currentIndex: number, passedItemIds: string[]) {
  const waypoints = courseWaypoints(items)
  // The current box itself still qualifies. Waypoints before it are left behind even if they were
  // never passed.
  const place = waypoints.findIndex(({ index, key }) => index >= currentIndex && !passedItemIds.includes(key))
  const waypoint = waypoints[place]
  if (!waypoint) return null
  // With waypoints at boxes 0, 2 and 5, box 3 as the current one and just the first passed, the
  // target is 5 and its predecessor 2 counts as missed. The first waypoint has no predecessor,
  // which counts as passed.
  const previous = waypoints[place - 1]
  const target = items[waypoint.index] as RoadbookItem
  return {
    ...waypoint,
    previousWaypointPassed: !previous || passedItemIds.includes(previous.key),
    /** The waypoint closes the zone that the car is in. */
    isContinuous: isContinuousNavigationTarget({ items, currentIndex, target }),
  }
}

export type NavigationTarget = NonNullable<ReturnType<typeof nextTarget>>

/**
 * A position may come without a direction; navigation then gets null for the heading.
 */
interface Heading extends GeoPoint {
  bearing?: number | null
}

export const navigateTo = (
  items: readonly RoadbookItem[],
  target: NavigationTarget | null,
  point: Heading | null,
): WaypointNavigation | null =>
  target && point
    ? resolveWaypointNavigation({
        waypoint: items[target.index] as RoadbookItem,
        fix: { lat: point.lat, lng: point.lng, headingDeg: numberOrNull(point.bearing) },
        previousWaypointPassed: target.previousWaypointPassed,
        continuousIntervalTarget: target.isContinuous,
      })
    : null

/** Where the finish stands in the roadbook. */
export function finishDistance(items: readonly RoadbookItem[]): number | null {
  const finish = resolveFinish(items, { allowLastItemFallback: true })
  // Null both when there is no finish and when its box has no usable distance, so a caller can't
  // tell the two apart.
  return finish.kind === 'missing' ? null : numberOrNull(items[finish.index]?.distanceM)
}
