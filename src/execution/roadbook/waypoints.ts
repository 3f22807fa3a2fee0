import type { RoadbookItem } from '@/events/roadbook/roadbookDocument'
import { numberOrNull, oneOf } from '@/server/readers'
import { getSymbolPlacements, normalizeCode, ruleNumber, type SymbolPlacement, sideBySide } from './symbols'

// Which boxes are waypoints, of which kind, and how near one has to come.

/** A waypoint's direction is shown from here on when the organiser set nothing. */
const DEFAULT_OPENING_RADIUS_M = 800

const WAYPOINT_CODES = new Set([
  ...['wpm', 'wpc', 'wps', 'wpn', 'wpp', 'wpv', 'wpe'],
  ...['checkpoint', 'check_point', 'cp'],
  ...['dss', 'ass', 'stop'],
  ...['dz', 'fz', 'da', 'fa', 'dn', 'fn', 'dt', 'ft', 'dn_speed', 'dt_speed'],
])

const WAYPOINT_CODE_ALIASES: Record<string, string> = {
  masked_wp: 'wpm',
  control_wp: 'wpc',
  safty_wp: 'wps',
  safety_wp: 'wps',
  navigation_wp: 'wpn',
  precise_wp: 'wpp',
  visible_wp: 'wpv',
  eclipse_wp: 'wpe',
  average_speed_zone_start: 'da',
  average_speed_zone_finish: 'fa',
}

function normalizeWaypointCode(code: unknown): string {
  const normal = normalizeCode(code)
  return Object.hasOwn(WAYPOINT_CODE_ALIASES, normal) ? (WAYPOINT_CODE_ALIASES[normal] as string) : normal
}

const isWaypointCode = (code: unknown): boolean => WAYPOINT_CODES.has(normalizeWaypointCode(code))

/** The kind of waypoint that a box is; null for a box that is none. */
export function getWaypointCode(item: RoadbookItem): string | null {
  const placements = getSymbolPlacements(item)
  const named = [
    item.openrallyType,
    item.controlPointType,
    ...placements.map(({ abbreviation }) => abbreviation),
    item.roadbookSymbolCode,
    ...placements.map(({ iconCode }) => iconCode),
  ].find(isWaypointCode)
  return named ? normalizeWaypointCode(named) : null
}

/** Names a box wherever its pass is recorded or looked up. */
export const waypointItemKey = ({ id, seqNo }: RoadbookItem): string => String(id ?? seqNo)

export const isMaskedWaypointPlacement = ({ abbreviation, iconCode }: SymbolPlacement): boolean =>
  [abbreviation, iconCode].some((code) => normalizeWaypointCode(code) === 'wpm')

/** Whether the crew has to find the place without the roadbook telling them. */
export const isMaskedWaypoint = (item: RoadbookItem): boolean =>
  [item.openrallyType, item.controlPointType, item.roadbookSymbolCode].some(
    (code) => normalizeWaypointCode(code) === 'wpm',
  ) || getSymbolPlacements(item).some(isMaskedWaypointPlacement)

/** The symbol that stands for the waypoint in lists. */
export function getWaypointSymbol(item: RoadbookItem): SymbolPlacement | null {
  const placements = getSymbolPlacements(item)
  return (
    placements.find(({ abbreviation }) => isWaypointCode(abbreviation)) ??
    placements.find(({ iconCode }) => isWaypointCode(iconCode)) ??
    placements.find(({ region }) => region === 'diagram') ??
    placements[0] ??
    null
  )
}

export const isPassageControl = (item: RoadbookItem): boolean =>
  ['checkpoint', 'check_point', 'cp'].includes(getWaypointCode(item) ?? '')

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
