import type { RoadbookItem } from '@/events/roadbook/roadbookDocument'
import { numberOrNull } from '@/server/readers'
import { twoDigits } from '@/ui/texts/localTime'
import type { ExecutionProgress } from '../../executionState'
import { kindOf } from '../waypointKinds'
import { getWaypointCode, isMaskedWaypoint, openingRadius, openingRadiusMode, validationRadius } from '../waypoints'

// What a box says, and in which colour.

/** A box that follows the one before so soon has to be read ahead. */
const SHORT_SEGMENT_M = 300

/** The colour behind the distances. */
export function getDistanceBackground(item: RoadbookItem, hideMasked = false): string {
  const code = hideMasked && isMaskedWaypoint(item) ? null : getWaypointCode(item)
  const segment = numberOrNull(item.segmentDistanceM)
  const colour = kindOf(code)?.colour ?? '#FFFFFF'
  // Safety comes before reading ahead.
  if (code === 'wps') return colour
  if (segment !== null && segment > 0 && segment < SHORT_SEGMENT_M) return '#57F86E'
  return colour
}

/** Texts that roadbook editors write by themselves. */
const PLACEHOLDERS = [/^untitled([_\-\s].*)?$/i, /^新?节点\s*[0-9]+$/, /^继续沿当前路书前进。?$/]

export function meaningfulRoadbookText(text: string | null | undefined): string | null {
  const words = typeof text === 'string' ? text.trim() : ''
  return words === '' || PLACEHOLDERS.some((pattern) => pattern.test(words)) ? null : words
}

export interface NotesText {
  title: string | null
  body: string[]
}

/** The words beside a diagram, each of them once. */
export function getNotesText(item: RoadbookItem, { titleOnly = false } = {}): NotesText {
  const title = meaningfulRoadbookText(item.title) ?? meaningfulRoadbookText(item.sourceWptName)
  const lines = [meaningfulRoadbookText(item.instruction), meaningfulRoadbookText(item.notes)]
  const body = [...new Set(lines)].filter((line) => line !== null).filter((line) => line !== title)
  if (!titleOnly) return { title, body }
  return title === null ? { title, body: body.slice(0, 1) } : { title, body: [] }
}

export interface Diagnostic {
  label: string
  value: string
}

function openingText(item: RoadbookItem): string {
  const radius = `${openingRadius(item)} m`
  switch (openingRadiusMode(item)) {
    case 'never':
      return '永不开启'
    case 'always':
      return '始终开启'
    case 'previous_waypoint':
      return `上一航点后 · ${radius}`
    default:
      return radius
  }
}

/** How a box will be validated, for those who check a roadbook. */
export function getRoadbookDiagnostics(item: RoadbookItem, hideMasked = false): Diagnostic[] {
  if (hideMasked && isMaskedWaypoint(item)) return []
  const code = getWaypointCode(item)
  const radius = validationRadius(item)
  const { lat, lng } = item
  const isPlaced = typeof lat === 'number' && typeof lng === 'number'
  return [
    { label: '航点 ', value: code?.toUpperCase() ?? '否' },
    { label: '开启 ', value: code ? openingText(item) : '—' },
    { label: '验证 ', value: !code ? '—' : radius === null ? '未配置' : `${radius} m` },
    { label: 'GPS ', value: isPlaced ? `${lat.toFixed(6)}, ${lng.toFixed(6)}` : '无' },
  ]
}

/** A distance in kilometres, without the unit. */
export function formatRoadbookDistance(metres: number | null | undefined): string {
  const value = numberOrNull(metres)
  return value === null ? '—' : (value / 1000).toFixed(2)
}

/** Whole degrees and minutes. Rounded first, so that 59.9999 minutes become a degree. */
function degreesAndMinutes(degrees: number): string {
  const thousandths = Math.round(Math.abs(degrees) * 60_000)
  const minutes = (thousandths % 60_000) / 1000
  return `${Math.floor(thousandths / 60_000)}°${minutes.toFixed(3).padStart(6, '0')}'`
}

export function formatRoadbookCoordinates(
  lat: number | null,
  lng: number | null,
): { latitude: string; longitude: string } | null {
  const north = numberOrNull(lat)
  const east = numberOrNull(lng)
  if (north === null || east === null) return null
  return {
    latitude: degreesAndMinutes(north) + (north >= 0 ? 'N' : 'S'),
    longitude: degreesAndMinutes(east) + (east >= 0 ? 'E' : 'W'),
  }
}

/** Where a run stands, in one line. */
export function describeProgress({
  items,
  progress,
}: {
  items: RoadbookItem[]
  progress: Pick<ExecutionProgress, 'currentIndex'>
}): string {
  if (items.length === 0) return '当前路书没有路书格。'
  const index = Math.min(items.length - 1, Math.max(0, progress.currentIndex))
  return `当前路书格 ${twoDigits(items[index]?.seqNo ?? index + 1)}，按大里程自动翻页。`
}
