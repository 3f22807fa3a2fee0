/*
 * Builds the short time texts of the home pages; the greeting and date follow Beijing time,
 * whatever the phone's zone.
 */
import { beijingDate, beijingHour } from '@/ui/texts/beijingTime'
import { twoDigits } from '@/ui/texts/localTime'

/**
 * Indexed by weekday, with Sunday at 0.
 */
const WEEKDAYS = '日一二三四五六'

/** Minutes and seconds; from an hour on, hours and minutes. */
export function formatCountdownShort(ms: number): string {
  // Part seconds are dropped and negative times become 0:00.
  const seconds = Math.max(0, Math.floor(ms / 1000))
  const minutes = Math.floor(seconds / 60)
  // 3,599,000 ms gives 59:59, and 3,600,000 ms gives 1:00, now in hours and minutes.
  return minutes < 60
    ? `${minutes}:${twoDigits(seconds % 60)}`
    : `${Math.floor(minutes / 60)}:${twoDigits(minutes % 60)}`
}

export function greetingFor(now: number): string {
  const hour = beijingHour(now)
  if (hour < 5) return '夜深了'
  if (hour < 11) return '早上好'
  if (hour < 13) return '中午好'
  return hour < 18 ? '下午好' : '晚上好'
}

export function todayLabel(now: number): string {
  const { month, day, weekday } = beijingDate(now)
  return `${month} 月 ${day} 日 · 周${WEEKDAYS[weekday]}`
}
