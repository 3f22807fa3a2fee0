import type { RoadbookItem } from '@/events/roadbook/roadbookDocument'
import { getSymbolPlacements, normalizeCode } from './symbols'

export type ZoneFamily = 'speed' | 'neutralization' | 'transfer'

interface WaypointKind {
  /** Each of these makes a waypoint of its box. */
  codes: string[]
  /** Other names of the first code. */
  aliases?: string[]
  /** Words that say the same of a stage or zone, but make no waypoint of a box by themselves. */
  words?: string[]
  /** The colour behind the distances. */
  colour?: string
  /** The crew has to find the place without the roadbook telling them. */
  isMasked?: true
  isPassageControl?: true
  stage?: 'start' | 'finish'
  zone?: { family: ZoneFamily | 'average'; side: 'start' | 'finish' }
}

/** Every kind of waypoint, with all that its code means to the app. */
const WAYPOINT_KINDS: WaypointKind[] = [
  { codes: ['wpm'], aliases: ['masked_wp'], colour: '#A6F4F4', isMasked: true },
  { codes: ['wpc'], aliases: ['control_wp'], colour: '#FFFFAD' },
  { codes: ['wps'], aliases: ['safety_wp', 'safty_wp'], colour: '#FF4D4D' },
  { codes: ['wpn'], aliases: ['navigation_wp'], colour: '#F000DC' },
  { codes: ['wpp'], aliases: ['precise_wp'] },
  { codes: ['wpv'], aliases: ['visible_wp'], colour: '#A6F4F4' },
  { codes: ['wpe'], aliases: ['eclipse_wp'] },
  { codes: ['checkpoint', 'check_point', 'cp'], isPassageControl: true },
  {
    codes: ['dss'],
    words: ['start_selective_section', 'startselectivesection', 'start', 'stage_start', 'departure'],
    stage: 'start',
  },
  {
    codes: ['ass', 'stop'],
    words: [
      ...['arrival_selective_section', 'arrivalselectivesection'],
      ...['finish', 'finish_flag', 'stage_finish', 'end', 'arrival'],
    ],
    stage: 'finish',
  },
  { codes: ['dz'], words: ['departure_zone', 'start_speed_limit'], zone: { family: 'speed', side: 'start' } },
  { codes: ['fz'], words: ['finish_zone', 'finish_speed_limit'], zone: { family: 'speed', side: 'finish' } },
  { codes: ['da'], aliases: ['average_speed_zone_start'], zone: { family: 'average', side: 'start' } },
  { codes: ['fa'], aliases: ['average_speed_zone_finish'], zone: { family: 'average', side: 'finish' } },
  {
    codes: ['dn', 'dn_speed'],
    words: [
      ...['neutralization', 'start_neutralisation', 'start_neutralization'],
      ...['start_neutralisation_with_speed_limit', 'start_neutralization_with_speed_limit'],
    ],
    zone: { family: 'neutralization', side: 'start' },
  },
  {
    codes: ['fn'],
    words: ['finish_neutralisation', 'finish_neutralization'],
    zone: { family: 'neutralization', side: 'finish' },
  },
  {
    codes: ['dt', 'dt_speed'],
    words: ['start_transfer', 'start_transfer_with_speed_limit'],
    zone: { family: 'transfer', side: 'start' },
  },
  { codes: ['ft'], words: ['finish_transfer'], zone: { family: 'transfer', side: 'finish' } },
]

const CODES = new Map(
  WAYPOINT_KINDS.flatMap(({ codes, aliases = [] }) => [
    ...codes.map((code) => [code, code] as const),
    ...aliases.map((alias) => [alias, codes[0] as string] as const),
  ]),
)

const KINDS = new Map(
  WAYPOINT_KINDS.flatMap((kind) =>
    [...kind.codes, ...(kind.aliases ?? []), ...(kind.words ?? [])].map((name) => [name, kind] as const),
  ),
)

/** The code that makes a waypoint of a box; null for any other word. */
export const waypointCodeOf = (name: unknown): string | null => CODES.get(normalizeCode(name)) ?? null

/** What a name means, also one that makes no waypoint. */
export const kindOf = (name: unknown): WaypointKind | null => KINDS.get(normalizeCode(name)) ?? null

/** Every word by which a box says what it is, the one that counts most first. */
export function boxNames(item: RoadbookItem): unknown[] {
  const placements = getSymbolPlacements(item)
  return [
    item.openrallyType,
    item.controlPointType,
    ...placements.map(({ abbreviation }) => abbreviation),
    item.roadbookSymbolCode,
    ...placements.map(({ iconCode }) => iconCode),
  ]
}

/** Whether a stage starts or ends at a box. A symbol may say so in its rules alone. */
export const isStageEdge = (item: RoadbookItem, edge: 'start' | 'finish'): boolean =>
  [...boxNames(item), ...getSymbolPlacements(item).map(({ ruleParams }) => ruleParams.waypoint_type)].some(
    (name) => kindOf(name)?.stage === edge,
  )
