import type { RoadbookItem } from '@/events/roadbook/roadbookDocument'
import { numberOrNull } from '@/server/readers'
import { distanceMeters, type GeoPoint } from '../geodesy'
import { oncePerRoadbook } from './oncePerRoadbook'
import { isStageEdge } from './waypointKinds'

/** @public */
export const FINISH_ZONE_RADIUS_M = 300
/**
 * A stage may pass its own finish on the way, or start at it: it counts from so many metres before its place in the
 * roadbook, and on a short stage from half of the way.
 * @public
 */
export const FINISH_ZONE_MIN_PROGRESS_SLACK_M = 1500
/** @public */
export const STOPPED_SPEED_KPH = 3
/** @public */
export const STOPPED_AFTER_LAST_WAYPOINT_MS = 60_000

const NO_FINISH = '当前路书没有 ASS 终点节点，无法自动结束赛段，请联系赛事组确认路书。'

/** @public */
export const isFinishNode = (item: RoadbookItem): boolean => isStageEdge(item, 'finish')

const finishNodeIndexes = oncePerRoadbook((items) =>
  items.flatMap((item, index) => (isFinishNode(item) ? [index] : [])),
)

export type FinishResolution =
  { kind: 'ass' | 'last_item_fallback'; index: number } | { kind: 'missing'; reason: string }

interface FinishOptions {
  /** Take the last box for the finish when none says that it is one. */
  allowLastItemFallback?: boolean
}

export function resolveFinish(
  items: readonly RoadbookItem[],
  { allowLastItemFallback = false }: FinishOptions = {},
): FinishResolution {
  const [index] = finishNodeIndexes(items)
  if (index !== undefined) return { kind: 'ass', index }
  if (allowLastItemFallback && items.length > 0) return { kind: 'last_item_fallback', index: items.length - 1 }
  return { kind: 'missing', reason: NO_FINISH }
}

/** Whether the box that was just passed is the finish. */
export function isFinishReached(run: FinishOptions & { items: readonly RoadbookItem[]; passedIndex: number }): boolean {
  const finish = resolveFinish(run.items, run)
  return finish.kind !== 'missing' && finish.index === run.passedIndex
}

export const isRoadbookEnd = ({ items, index }: { items: readonly RoadbookItem[]; index: number }): boolean =>
  items.length > 0 && index >= items.length - 1

/** Whether passing this box ends the stage, one way or another. */
export const endsTheStage = (items: readonly RoadbookItem[], index: number): boolean =>
  isRoadbookEnd({ items, index }) || finishNodeIndexes(items).includes(index)

/** Since when the car stands; null while it moves. An unknown speed changes nothing. */
export function nextStillSince(since: number | null, speedKph: number | null, now: number): number | null {
  const speed = numberOrNull(speedKph)
  if (speed === null) return since
  return speed < STOPPED_SPEED_KPH ? (since ?? now) : null
}

interface FinishZoneQuestion {
  items: readonly RoadbookItem[]
  /** Null when the fix is too coarse. */
  point: GeoPoint | null
  travelledM: number
  lastWaypointPassed: boolean
  stillSince: number | null
  now: number
}

/** Why the finish is near enough to be offered. */
export function detectFinishZone(asked: FinishZoneQuestion): 'near_finish' | 'stopped_after_last_waypoint' | null {
  const { items, point, travelledM, stillSince } = asked
  const isNear = (index: number) => {
    const { lat, lng, distanceM } = items[index] as RoadbookItem
    if (!point || typeof lat !== 'number' || typeof lng !== 'number') return false
    const from = numberOrNull(distanceM)
    return (
      (from === null || travelledM >= Math.max(from - FINISH_ZONE_MIN_PROGRESS_SLACK_M, from / 2)) &&
      distanceMeters(point, { lat, lng }) <= FINISH_ZONE_RADIUS_M
    )
  }
  if (finishNodeIndexes(items).some(isNear)) return 'near_finish'
  const standsLong = stillSince !== null && asked.now - stillSince >= STOPPED_AFTER_LAST_WAYPOINT_MS
  return asked.lastWaypointPassed && standsLong ? 'stopped_after_last_waypoint' : null
}
