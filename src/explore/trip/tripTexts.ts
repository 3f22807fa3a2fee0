/*
 * Puts the numbers and states of a trip into the Chinese words shown to the user. The functions
 * keep no state and depend only on their arguments. Missing or unusable numbers are settled here,
 * as a dash, a zero, null or an empty text, depending on the function.
 */
import { ofTable } from '@/server/readers'
import { distanceText, kilometres } from '@/ui/texts/distance'
import { durationText } from '@/ui/texts/localTime'
import type { TripPoint } from './exploreTrip'
import type { JourneyBoard } from './serverJourney'

/** A manoeuvre as an order to the driver. @public */
export const MOVE_VERBS: Readonly<Record<string, string>> = {
  straight: '直行',
  left: '左转',
  right: '右转',
  slight_left: '向左前方',
  slight_right: '向右前方',
  uturn: '掉头',
  start: '出发',
  arrive: '到达',
}

/** How long a trip lasts, as a running clock. */
export function formatClock(ms: number): string {
  // Part seconds are cut off, so the clock never runs ahead: 3,599,999 ms show 0:59:59.
  return durationText(Number.isFinite(ms) ? Math.max(0, Math.floor(ms / 1000)) : 0, true)
}

/** The number without its unit. */
export const formatKm = (metres: number | null, decimals: 0 | 1 | 2 = 1): string =>
  metres === null || !Number.isFinite(metres) ? '—' : kilometres(Math.max(0, metres), decimals)

export const formatMeters = (metres: number): string => distanceText(Math.max(0, metres), { step: 10 })

export function formatEta(seconds: number | null): string | null {
  if (seconds === null || !Number.isFinite(seconds)) return null
  // Rounding comes before the split into hours, so 3599 s become 60 minutes and then one hour,
  // never "60 分钟".
  const minutes = Math.max(1, Math.round(seconds / 60))
  if (minutes < 60) return `约 ${minutes} 分钟`
  const rest = minutes % 60
  return `约 ${Math.floor(minutes / 60)} 小时${rest ? ` ${rest} 分钟` : ''}`
}

export function turnTitle({ name, move, road }: Pick<TripPoint, 'name' | 'move' | 'road'>): string {
  // A missing move and one that the table doesn't know both read as straight on.
  const verb = ofTable(MOVE_VERBS, move ?? 'straight') ?? MOVE_VERBS.straight
  return name.trim() || `${verb}${road && `进入 ${road}`}`
}

export function checkinChip({
  checkin,
  radiusM,
  manualAllowed,
}: Pick<TripPoint, 'checkin' | 'radiusM' | 'manualAllowed'>): string {
  if (checkin === 'none') return '不用打卡'
  return manualAllowed ? `室内 · ${radiusM} 米内或手动打卡` : `${radiusM} 米内打卡`
}

export function boardLine({
  city,
  distanceRank: rank,
  distanceRankBefore: before,
}: Pick<JourneyBoard, 'city' | 'distanceRank' | 'distanceRankBefore'>): string {
  let move = '持平'
  if (before === null) move = '新上榜'
  else if (before > rank) move = `↑${before - rank}`
  else if (before < rank) move = `↓${rank - before}`
  return `本周${city}里程榜第 ${rank}（${move}）`
}

/** How far it is to the next place on the board. The first has nobody left to overtake, whatever gap the server gives. */
export function boardGapLine({
  distanceRank: rank,
  gapToNextM: gap,
}: Pick<JourneyBoard, 'distanceRank' | 'gapToNextM'>): string {
  if (rank === 1) return '本周第一'
  if (gap === null) return ''
  // Rounded up to whole 100 m, so that walking the distance shown covers the gap.
  return `再走 ${Math.max(0.1, Math.ceil(gap / 100) / 10).toFixed(1)} km 超过第 ${rank - 1} 名`
}
