import type { RoadbookItem } from '@/events/roadbook/roadbookDocument'
import { numberOrNull, oneOf } from '@/server/readers'
import { getSymbolPlacements, ruleNumber, type SymbolPlacement, sideBySide } from './symbols'
import { boxNames, kindOf, waypointCodeOf } from './waypointKinds'

// Which boxes are waypoints, of which kind, and how near one has to come.

/** A waypoint's direction is shown from here on when the organiser set nothing. */
const DEFAULT_OPENING_RADIUS_M = 800

/** The kind of waypoint that a box is; null for a box that is none. */
export function getWaypointCode(item: RoadbookItem): string | null {
  for (const name of boxNames(item)) {
    const code = waypointCodeOf(name)
    if (code !== null) return code
  }
  return null
}

/** Names a box wherever its pass is recorded or looked up. */
export const waypointItemKey = ({ id, seqNo }: RoadbookItem): string => String(id ?? seqNo)

const isMaskedName = (name: unknown): boolean => kindOf(name)?.isMasked === true

/** @public */
export const isMaskedWaypointPlacement = ({ abbreviation, iconCode }: SymbolPlacement): boolean =>
  [abbreviation, iconCode].some(isMaskedName)

/** Whether the crew has to find the place without the roadbook telling them. */
export const isMaskedWaypoint = (item: RoadbookItem): boolean => boxNames(item).some(isMaskedName)

/** The symbol that stands for the waypoint in lists. */
export function getWaypointSymbol(item: RoadbookItem): SymbolPlacement | null {
  const placements = getSymbolPlacements(item)
  return (
    placements.find(({ abbreviation }) => waypointCodeOf(abbreviation) !== null) ??
    placements.find(({ iconCode }) => waypointCodeOf(iconCode) !== null) ??
    placements.find(({ region }) => region === 'diagram') ??
    placements[0] ??
    null
  )
}

export const isPassageControl = (item: RoadbookItem): boolean =>
  kindOf(getWaypointCode(item))?.isPassageControl === true

const positive = (value: number | null): number | null => (value !== null && value > 0 ? value : null)

/** How near one has to come; without it a waypoint is never validated by position. */
export const validationRadius = (item: RoadbookItem): number | null =>
  positive(ruleNumber(item, 'validation_radius_meters')) ?? positive(numberOrNull(item.matchRadiusM))

export const openingRadius = (item: RoadbookItem): number =>
  ruleNumber(item, 'opening_radius_meters') ?? DEFAULT_OPENING_RADIUS_M

/** When the direction to a waypoint is shown. */
export function openingRadiusMode(item: RoadbookItem): 'never' | 'always' | 'previous_waypoint' | 'radius' {
  const mode = getSymbolPlacements(item)
    .map(({ ruleParams }) => ruleParams.opening_radius_mode)
    .find((value) => typeof value === 'string')
  return oneOf(mode, ['never', 'always', 'previous_waypoint'], 'radius')
}

/** The symbols of a box by the side they stand on; a masked waypoint's can be left out. */
export const splitSymbolPlacements = (item: RoadbookItem, hideMasked = false) =>
  sideBySide(getSymbolPlacements(item).filter((placement) => !hideMasked || !isMaskedWaypointPlacement(placement)))

/** The number of each waypoint, from 1 on, by its box's `seqNo`. */
export function buildWaypointOrdinals(items: RoadbookItem[]): Map<number, number> {
  const waypoints = items.filter((item) => getWaypointCode(item) !== null)
  return new Map(waypoints.map(({ seqNo }, index) => [seqNo, index + 1]))
}
