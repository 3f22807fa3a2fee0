import { beijing, beijingDay } from '@/ui/texts/beijingTime'

// Times as the tools write them: Beijing's, wherever the phone thinks that it is.

const HOUR_MS = 3_600_000
const WEEKDAYS = '日一二三四五六'
const MINUS = '\u2212'

const padded = (value: number, length = 2): string => String(value).padStart(length, '0')

/** `weekday` counts from Sunday, which is 0. @public */
export function beijingParts(ms: number) {
  const date = beijing(ms)
  return {
    year: date.getUTCFullYear(),
    month: date.getUTCMonth() + 1,
    day: date.getUTCDate(),
    weekday: date.getUTCDay(),
    hours: date.getUTCHours(),
    minutes: date.getUTCMinutes(),
    seconds: date.getUTCSeconds(),
    millis: date.getUTCMilliseconds(),
  }
}

/** A time of day. */
export function formatClock(ms: number): { hms: string; millis: string } {
  const { hours, minutes, seconds, millis } = beijingParts(ms)
  return { hms: [hours, minutes, seconds].map((part) => padded(part)).join(':'), millis: padded(millis, 3) }
}

export function formatClockFull(ms: number): string {
  const { hms, millis } = formatClock(ms)
  return `${hms}.${millis}`
}

export function formatDate(ms: number): string {
  const { year, month, day, weekday } = beijingParts(ms)
  return `${year}-${padded(month)}-${padded(day)}  星期${WEEKDAYS[weekday]}`
}

const NEAR_DAYS: Record<number, string> = { [-1]: '昨天', 0: '', 1: '明天' }

/** The day of a time; empty for today. */
export function clockDayText(ms: number, now: number): string {
  const { month, day } = beijingParts(ms)
  return NEAR_DAYS[beijingDay(ms) - beijingDay(now)] ?? `${month}月${day}日`
}

/** Seconds without the sign. */
export const formatOffsetSize = (offsetMs: number): string => `${(Math.abs(offsetMs) / 1000).toFixed(3)} s`

export const formatOffset = (offsetMs: number): string => `${offsetMs < 0 ? MINUS : '+'}${formatOffsetSize(offsetMs)}`

/** A measured time: minutes, seconds and milliseconds; with the hours from one hour on, or always. */
export function formatDuration(ms: number, withHours = false): string {
  const whole = Math.round(Math.abs(ms))
  const hours = Math.floor(whole / HOUR_MS)
  const minutes = Math.floor(whole / 60_000) % 60
  const seconds = Math.floor(whole / 1000) % 60
  const parts = withHours || hours > 0 ? [hours, minutes, seconds] : [minutes, seconds]
  return `${ms < 0 ? MINUS : ''}${parts.map((part) => padded(part)).join(':')}.${padded(whole % 1000, 3)}`
}

export const msToNextSecond = (ms: number): number => 1000 - (ms % 1000)
