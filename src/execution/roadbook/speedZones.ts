import type { RoadbookItem } from '@/events/roadbook/roadbookDocument'
import { numberOrNull } from '@/server/readers'
import { oncePerRoadbook } from './oncePerRoadbook'
import { getSymbolPlacements } from './symbols'
import { kindOf, type ZoneFamily } from './waypointKinds'

/** @public */
export interface ZoneBoundary {
  family: ZoneFamily
  side: 'start' | 'finish'
}

const FAMILIES: ZoneFamily[] = ['speed', 'neutralization', 'transfer']
const ZONE_FAMILY_LABELS = { speed: 'DZ', neutralization: 'DN', transfer: 'DT' } as const

/**
 * Zones are read from the box's type and its symbols alone: the other two fields name what stands at the place, and a
 * control that stands in a zone neither begins nor ends it.
 */
function zoneEdges(item: RoadbookItem) {
  const placements = getSymbolPlacements(item)
  const names = [
    item.openrallyType,
    ...placements.map(({ abbreviation }) => abbreviation),
    ...placements.map(({ iconCode }) => iconCode),
  ]
  return names.flatMap((name) => kindOf(name)?.zone ?? [])
}

/** The zone that begins or ends at a box. @public */
export const getZoneBoundary = (item: RoadbookItem): ZoneBoundary | null =>
  zoneEdges(item).find((edge): edge is ZoneBoundary => edge.family !== 'average') ?? null

const averageSpeedBoundary = (item: RoadbookItem): ZoneBoundary['side'] | null =>
  zoneEdges(item).find(({ family }) => family === 'average')?.side ?? null

const averageSpeedSides = oncePerRoadbook((items) => items.map(averageSpeedBoundary))

/** The boxes where a zone begins or ends. */
const boundariesOf = oncePerRoadbook((items) =>
  items.flatMap((item, index) => {
    const boundary = getZoneBoundary(item)
    return boundary ? [{ index, ...boundary, limitKph: getZoneSpeedLimit(item) }] : []
  }),
)

/** @public */
export function getZoneSpeedLimit(item: RoadbookItem): number | null {
  for (const { ruleParams } of getSymbolPlacements(item)) {
    const limit = numberOrNull(ruleParams.speed_limit_kph) ?? numberOrNull(ruleParams.speed_limit)
    if (limit !== null && limit > 0) return limit
  }
  return null
}

/** @public */
export interface ZoneState {
  open: boolean
  limitKph: number | null
}

/** @public */
export type ActiveSpeedZones = Record<ZoneFamily, ZoneState>

const CLOSED: ZoneState = { open: false, limitKph: null }

/** The zones that are open at a box; the one where a zone ends lies outside. @public */
export function resolveActiveSpeedZones(items: readonly RoadbookItem[], index: number): ActiveSpeedZones {
  const zones: ActiveSpeedZones = { speed: CLOSED, neutralization: CLOSED, transfer: CLOSED }
  for (const boundary of boundariesOf(items)) {
    if (boundary.index > index) break
    zones[boundary.family] = boundary.side === 'start' ? { open: true, limitKph: boundary.limitKph } : CLOSED
  }
  return zones
}

/** The limit at a box: that of the strictest open zone, and never above the stage's own. */
export function resolveEffectiveSpeedLimit(at: {
  items: readonly RoadbookItem[]
  currentIndex: number
  stageMaxKph: number | null
}) {
  const zones = resolveActiveSpeedZones(at.items, at.currentIndex)
  const limitOf = (family: ZoneFamily) => zones[family].limitKph ?? Number.POSITIVE_INFINITY
  const [strictest] = FAMILIES.filter((family) => zones[family].open).sort((a, b) => limitOf(a) - limitOf(b) || 0)
  const stageMax = at.stageMaxKph !== null && at.stageMaxKph > 0 ? at.stageMaxKph : Number.POSITIVE_INFINITY
  const limit = Math.min(stageMax, strictest ? limitOf(strictest) : Number.POSITIVE_INFINITY)
  return {
    limitKph: numberOrNull(limit),
    inZone: strictest !== undefined,
    /** The open zone with the lowest limit. */
    zoneLabel: strictest ? ZONE_FAMILY_LABELS[strictest] : null,
  }
}

/** @public */
export type EffectiveSpeedLimit = ReturnType<typeof resolveEffectiveSpeedLimit>

export function isOverSpeedLimit(speedKph: number | null, limitKph: number | null): boolean {
  const speed = numberOrNull(speedKph)
  return speed !== null && limitKph !== null && limitKph > 0 && speed > limitKph
}

/** Whether the target ends the zone that the car is in: the way to it is then shown all along. */
export function isContinuousNavigationTarget(at: {
  items: readonly RoadbookItem[]
  currentIndex: number
  target: RoadbookItem
}): boolean {
  const { items, currentIndex, target } = at
  if (averageSpeedBoundary(target) === 'finish') {
    const position = items.indexOf(target)
    const last = position > 0 ? Math.min(currentIndex, position - 1) : currentIndex
    const sides = averageSpeedSides(items).slice(0, last + 1)
    return sides.findLast((side) => side !== null) === 'start'
  }
  const boundary = getZoneBoundary(target)
  if (boundary?.side !== 'finish' || boundary.family === 'transfer') return false
  return resolveActiveSpeedZones(items, currentIndex)[boundary.family].open
}

/** The boxes to be framed as speed zones, first and last included. Only zones with a limit count. */
export function buildSpeedZoneRangeIndexes(items: readonly RoadbookItem[]): Set<number> {
  const isOpen = { speed: false, neutralization: false, transfer: false }
  const inside = new Set<number>()
  for (const [index, item] of items.entries()) {
    const boundary = getZoneBoundary(item)
    if (boundary?.side === 'start') {
      isOpen[boundary.family] = boundary.family === 'speed' || getZoneSpeedLimit(item) !== null
    }
    if (isOpen.speed || isOpen.neutralization) inside.add(index)
    if (boundary?.side === 'finish') isOpen[boundary.family] = false
  }
  return inside
}

export function buildAverageSpeedZoneRangeIndexes(items: readonly RoadbookItem[]): Set<number> {
  let isOpen = false
  const inside = new Set<number>()
  for (const [index, item] of items.entries()) {
    const side = averageSpeedBoundary(item)
    if (side === 'start') isOpen = true
    if (isOpen) inside.add(index)
    if (side === 'finish') isOpen = false
  }
  return inside
}
