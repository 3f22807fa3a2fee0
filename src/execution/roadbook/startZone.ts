import type { RoadbookItem } from '@/events/roadbook/roadbookDocument'
import { distanceText } from '@/ui/texts/distance'
import { bearingDegrees, distanceMeters, type GeoPoint } from '../geodesy'
import { normalizeDegrees } from './navigation'
import { isStageEdge } from './waypointKinds'
import { isPlaced } from './waypointPlaces'
import { openingRadius, validationRadius, waypointItemKey } from './waypoints'

// Where a stage starts, and where the car stands to it.

/** From this speed on a fix knows where the car points. @public */
export const HEADING_RELIABLE_SPEED_MPS = 1.5

/** @public */
export const isStartNode = (item: RoadbookItem): boolean => isStageEdge(item, 'start')

export const findStartNode = (items: readonly RoadbookItem[]): RoadbookItem | null =>
  items.find((item) => isStartNode(item) && isPlaced(item)) ?? null

export interface StartFix extends GeoPoint {
  headingDeg: number | null
  speedMps: number | null
}

export function resolveStartZone({ startNode, fix }: { startNode: RoadbookItem | null; fix: StartFix | null }) {
  if (!startNode || !fix || !isPlaced(startNode)) return null
  const distanceM = distanceMeters(fix, startNode)
  const bearingDeg = bearingDegrees(fix, startNode)
  const { headingDeg, speedMps } = fix
  const headingReliable = headingDeg !== null && speedMps !== null && speedMps >= HEADING_RELIABLE_SPEED_MPS
  const openingRadiusM = openingRadius(startNode)
  const validationRadiusM = validationRadius(startNode)
  const isInside = validationRadiusM !== null && distanceM <= validationRadiusM
  const zone: 'inside' | 'approaching' | 'far' = isInside
    ? 'inside'
    : distanceM <= openingRadiusM
      ? 'approaching'
      : 'far'
  return {
    zone,
    distanceM,
    /** From the car to the start, clockwise from north. */
    bearingDeg,
    /** From where the car points, when that is known; else the same. */
    relativeBearingDeg: headingReliable ? normalizeDegrees(bearingDeg - headingDeg) : bearingDeg,
    headingReliable,
    openingRadiusM,
    /** Null when the roadbook gives none: nobody is ever inside then. */
    validationRadiusM,
  }
}

export type StartZone = NonNullable<ReturnType<typeof resolveStartZone>>

export const canAutoStart = (zone: StartZone | null): boolean => zone?.zone === 'inside'

/** To the start: a car is led to it by the metre. */
export const formatDistance = (metres: number): string =>
  Number.isFinite(metres) ? distanceText(metres, { decimals: 2 }) : '—'

export function describeStartZone(zone: StartZone | null): string {
  if (!zone) return '当前未能确认车辆位置'
  const distance = formatDistance(zone.distanceM)
  return zone.zone === 'inside' ? `已在发车区域内（距发车点 ${distance}）` : `当前距发车点约 ${distance}`
}

/**
 * Whether the car of a run has left its start behind; null while nobody can say. A roadbook may be open long before the
 * start, a queue may wait beside the line that it has crossed, and a stage may come past its start again.
 */
export function hasLeftStart(
  items: readonly RoadbookItem[],
  passedItemIds: readonly string[],
  fix: GeoPoint | null,
): boolean | null {
  const startNode = findStartNode(items)
  const isPassed = (item: RoadbookItem) => passedItemIds.includes(waypointItemKey(item))
  if (items.some((item) => item !== startNode && isPassed(item))) return true
  const zone = resolveStartZone({ startNode, fix: fix && { ...fix, headingDeg: null, speedMps: null } })
  if (!zone || !startNode) return null
  if (canAutoStart(zone)) return false
  return (zone.zone === 'far' && isPassed(startNode)) || null
}
