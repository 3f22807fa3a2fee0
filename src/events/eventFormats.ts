import { numberOrNull } from '@/server/readers'
import { beijingDay } from '@/ui/texts/beijingTime'
import { distanceText } from '@/ui/texts/distance'
import { localDate, type TimeText, timeOf, twoDigits } from '@/ui/texts/localTime'

// How events, stages and activities write their dates, distances and figures.

const DAY_MS = 86_400_000
const MINUTES_PER_DAY = 1440

type Maybe<T> = T | null | undefined

export function formatDistanceMeters(metres: Maybe<number>): string {
  const distance = numberOrNull(metres)
  return distance === null ? '—' : distanceText(distance, { wholeFrom: 10_000 })
}

/** For cards, which leave an unknown distance out. */
export function formatDistanceM(metres: Maybe<number>): string | null {
  const distance = numberOrNull(metres)
  return distance === null || distance <= 0 ? null : distanceText(distance, { wholeFrom: 100_000 })
}

export const formatCoordinate = (degrees: Maybe<number>): string => numberOrNull(degrees)?.toFixed(6) ?? '—'

/** For the length of a route or an event, in minutes. */
export function formatDuration(minutes: Maybe<number>, unit?: string | null): string | null {
  if (!minutes || !(minutes > 0)) return null
  if (unit === 'day') return `约 ${Math.max(1, Math.round(minutes / MINUTES_PER_DAY))} 天`
  if (minutes < 60) return `约 ${minutes} 分钟`
  return `约 ${Math.round(minutes / 30) / 2} 小时`
}

export function formatEventWindow(start: TimeText, end: TimeText): string {
  if (!start && !end) return '时间待定'
  const side = (text: TimeText) => {
    const time = timeOf(text)
    return time === null ? '待定' : localDate(time, '/')
  }
  return `${side(start)} - ${side(end)}`
}

/** Counts calendar days in Beijing, wherever the phone is. */
export function describeDaysUntil(start: TimeText, now: number): string {
  const startMs = timeOf(start)
  if (startMs === null) return '时间待定'
  const days = beijingDay(startMs) - beijingDay(now)
  if (days <= 0) return '今天开始'
  return days === 1 ? '明天开始' : `还有 ${days} 天`
}

/** @public */
export function dateBox(time: TimeText): { month: string; day: number } | null {
  const ms = timeOf(time)
  if (ms === null) return null
  const date = new Date(ms)
  return { month: `${date.getMonth() + 1}月`, day: date.getDate() }
}

export function shortDate(time: TimeText): string | null {
  const box = dateBox(time)
  return box && `${box.month}${box.day}日`
}

const joinDates = (first: string | null, last: string | null) =>
  first && last && first !== last ? `${first} – ${last}` : (first ?? last)

export const dateRange = (start: TimeText, end: TimeText): string | null => joinDates(shortDate(start), shortDate(end))

/** For days without a time, such as 2026-07-05, which are the same in every time zone. */
export function routeDates(start: TimeText, end: TimeText): string | null {
  const day = (text: TimeText) => {
    const [, month, date] = text?.match(/^\d{4}-(\d{2})-(\d{2})$/) ?? []
    return month && date ? `${Number(month)}月${Number(date)}日` : null
  }
  return joinDates(day(start), day(end))
}

/** The days from start to end with their number, both ends counted. */
export function compactSpan(start: TimeText, end: TimeText): string | null {
  const startMs = timeOf(start)
  const endMs = timeOf(end)
  if (startMs === null) return null
  const label = (ms: number) => {
    const date = new Date(ms)
    return `${twoDigits(date.getMonth() + 1)}.${twoDigits(date.getDate())}`
  }
  if (endMs === null || endMs < startMs) return `${label(startMs)} 起`
  const days = calendarDay(endMs) - calendarDay(startMs) + 1
  return days === 1 ? `${label(startMs)} · 1 天` : `${label(startMs)} – ${label(endMs)} · ${days} 天`
}

/** The number of the local day; a day on which the clocks change counts as one too. */
function calendarDay(ms: number): number {
  const date = new Date(ms)
  return Date.UTC(date.getFullYear(), date.getMonth(), date.getDate()) / DAY_MS
}

export const seatsLabel = (taken: number, limit?: number | null): string =>
  limit ? `${taken} / ${limit}` : `${taken} 人`

export const formatPublicEventParticipants = (count: number): string => (count > 0 ? `${count} 人关注` : '等待关注')
