import type { RoadbookItem } from '@/events/roadbook/roadbookDocument'
import { fieldsOf, isFields, numberOrNull, textOrNull, wordsOrNull } from '@/server/readers'

/** Codes reach the app with hyphens and capitals; they are compared without. */
export const normalizeCode = (code: unknown): string =>
  typeof code === 'string' ? code.trim().toLowerCase().replaceAll('-', '_') : ''

function placementOf(entry: unknown) {
  const { id, icon_code, region, abbreviation, name, category, icon_url, rule_params } = fieldsOf(entry)
  if (typeof id !== 'string' || typeof icon_code !== 'string') return []
  return [
    {
      id,
      /** Where it was put: "diagram", "notes" or "waypoint". */
      region: typeof region === 'string' ? region : 'diagram',
      iconCode: normalizeCode(icon_code),
      abbreviation: wordsOrNull(abbreviation),
      name: typeof name === 'string' ? name : icon_code,
      category: textOrNull(category),
      iconUrl: textOrNull(icon_url),
      /** Numbers and texts by which a waypoint or a zone works. */
      ruleParams: fieldsOf(rule_params),
    },
  ]
}

/** A symbol that the organiser put on a box. */
export type SymbolPlacement = ReturnType<typeof placementOf>[number]

/** The symbols of a box. Older roadbooks name a single one in fields of the box itself. */
export function getSymbolPlacements(item: RoadbookItem): SymbolPlacement[] {
  const placed = isFields(item.designMetaJson) ? item.designMetaJson.symbol_placements : null
  if (Array.isArray(placed)) return placed.flatMap(placementOf)
  if (!item.roadbookSymbolId && !item.roadbookSymbolCode) return []
  return [
    {
      id: `legacy-${item.roadbookSymbolId || item.seqNo}`,
      region: 'diagram',
      iconCode: normalizeCode(item.roadbookSymbolCode),
      abbreviation: null,
      name: item.roadbookSymbolName || item.roadbookSymbolCode || '图标',
      category: item.roadbookSymbolCategory || null,
      iconUrl: item.roadbookSymbolIconLocalUri || item.roadbookSymbolIconUrl || null,
      ruleParams: {},
    },
  ]
}

/** The first number that a symbol of the box has under this rule. */
export function ruleNumber(item: RoadbookItem, key: string): number | null {
  for (const { ruleParams } of getSymbolPlacements(item)) {
    const value = numberOrNull(ruleParams[key])
    if (value !== null) return value
  }
  return null
}

const SPEED_RULES = ['speed_limit', 'speed_limit_kph', 'speed_average', 'average_speed_kph']

/** Speeds and times belong beside the notes, wherever they were put on the diagram. */
const isFeaturedRightSymbol = ({ iconCode, ruleParams }: SymbolPlacement): boolean =>
  iconCode === 'timecontrol' ||
  iconCode === 'time_control' ||
  SPEED_RULES.some((rule) => numberOrNull(ruleParams[rule]) !== null)

const standsRight = (placement: SymbolPlacement): boolean =>
  placement.region === 'notes' || (placement.region !== 'waypoint' && isFeaturedRightSymbol(placement))

/** Which symbols stand with the notes, and which with the distances. */
export const sideBySide = (placements: SymbolPlacement[]) => ({
  right: placements.filter(standsRight),
  left: placements.filter((placement) => !standsRight(placement)),
})

/** @public */
export const isNumberedAverageSpeedCode = (code: string | null): boolean =>
  /^average_speed_(start|release|finish)_\d+$/.test(normalizeCode(code))

/** A notes picture shows all symbols but these, whose numbers are given out later. */
export const survivesNotesImage = ({ iconCode, abbreviation }: SymbolPlacement): boolean =>
  isNumberedAverageSpeedCode(iconCode) || isNumberedAverageSpeedCode(abbreviation)
