/*
 * Turns a planned start or a start window, together with `now`, into a phase, and the phase into
 * the text and tone of a badge. Times are read by `timeOf`, and a missing or unreadable one gives
 * null, which callers have to handle. The phase is worked out anew from its arguments on each call
 * and nothing is kept, so whoever shows it has to ask again as time passes. The formatters differ
 * on purpose in how they round and in which units they fold.
 */
import { clockText, localDate, type TimeText, timeOf, twoDigits } from '@/ui/texts/localTime'
import type { StartMode } from './stageTasks'
import type { StatusTone } from './statusLabels'

export const START_MODE_LABELS: Record<StartMode, string> = {
  fixed: '固定发车',
  rolling: '滚动发车',
  rolling_window: '滚动发车（限时）',
}

export const START_MODE_HINTS: Record<StartMode, string> = {
  fixed: '按发车表时间发车',
  rolling: '不停车驶入发车区',
  rolling_window: '窗口内不停车驶入',
}

export const COUNTDOWN_VISIBLE_MS = 10 * 60_000
/** @public */
export const COUNTDOWN_URGENT_MS = 60_000
/** How long after its time a start still counts as due. @public */
export const LATE_GRACE_MS = 0
/** A start that is this long past was probably never updated. @public */
export const STALE_START_MS = 6 * 3_600_000

export interface StartPhase {
  phase: 'stale' | 'late' | 'due' | 'urgent' | 'countdown' | 'waiting'
  /** Negative once the start has passed. */
  remainingMs: number
}

interface StartSeenNow {
  plannedStartTime: TimeText
  now: number
}

/**
 * `remainingMs` is the planned time minus `now`, so it falls to 0 at the start and is negative
 * afterwards.
 */
export function resolveStartPhase({ plannedStartTime, now }: StartSeenNow): StartPhase | null {
  const planned = timeOf(plannedStartTime)
  if (planned === null) return null
  const remainingMs = planned - now
  return { phase: phaseOf(remainingMs), remainingMs }
}

/**
 * The checks go from the longest past to the farthest ahead, and each relies on those before it:
 * -6 hours meets the first two conditions and has to be caught as stale first. A limit belongs to
 * the phase nearer the start, so 60 000 ms is urgent and 600 000 ms is still a countdown.
 */
function phaseOf(remainingMs: number): StartPhase['phase'] {
  if (remainingMs <= -STALE_START_MS) return 'stale'
  if (remainingMs < -LATE_GRACE_MS) return 'late'
  if (remainingMs <= 0) return 'due'
  if (remainingMs <= COUNTDOWN_URGENT_MS) return 'urgent'
  return remainingMs <= COUNTDOWN_VISIBLE_MS ? 'countdown' : 'waiting'
}

export interface WindowPhase {
  phase: 'before' | 'open' | 'closed'
  /** Until the window opens, until it closes, since it closed. */
  remainingMs: number
}

export function resolveWindowPhase({
  from,
  to,
  now,
}: {
  from: TimeText
  to: TimeText
  now: number
}): WindowPhase | null {
  const opens = timeOf(from)
  const closes = timeOf(to)
  if (opens === null || closes === null) return null
  if (now < opens) return { phase: 'before', remainingMs: opens - now }
  // The closing moment itself is still open, with 0 ms left; one millisecond later the window is
  // closed and the number counts upwards.
  return now <= closes ? { phase: 'open', remainingMs: closes - now } : { phase: 'closed', remainingMs: now - closes }
}

export interface StartBadge {
  text: string
  tone: StatusTone
}

/** Only a fixed start has a time to count down to. */
export function buildStartBadge({ startMode, ...seen }: StartSeenNow & { startMode: StartMode }): StartBadge | null {
  const start = startMode === 'fixed' ? resolveStartPhase(seen) : null
  // `undefined` stands for a start that isn't fixed as well as for one without a readable time.
  // There is no default, so a phase added to `StartPhase` needs a case here.
  switch (start?.phase) {
    case undefined:
      return null
    case 'waiting':
      return { text: `距发车 ${formatLongRemaining(start.remainingMs)}`, tone: 'muted' }
    case 'countdown':
    case 'urgent':
      return { text: `距发车 ${formatCountdown(start.remainingMs)}`, tone: 'warning' }
    case 'due':
      return { text: '可以发车', tone: 'accent' }
    case 'late':
      // The sign is turned because the formatters cut negative durations to zero; without the
      // minus this would always read 00:00.
      return { text: `已过发车 ${formatElapsedLong(-start.remainingMs)}`, tone: 'danger' }
    case 'stale':
      return { text: '发车时间待确认', tone: 'danger' }
  }
}

/** Minutes and seconds; the minutes go on beyond the hour. */
export function formatCountdown(ms: number): string {
  // Rounded up, so 00:00 appears only when the time is reached: 59 100 ms becomes 60 s and reads
  // 01:00.
  const seconds = Math.max(0, Math.ceil(ms / 1000))
  return `${twoDigits(Math.floor(seconds / 60))}:${twoDigits(seconds % 60)}`
}

const wholeSeconds = (ms: number) => Math.max(0, Math.floor(ms / 1000))

export function formatElapsedLong(ms: number): string {
  const seconds = wholeSeconds(ms)
  // Passes on the milliseconds, not the seconds rounded down, so 3 599 500 ms reads 60:00 and one
  // millisecond past the start reads 00:01.
  if (seconds < 3600) return formatCountdown(ms)
  const days = Math.floor(seconds / 86_400)
  const hours = Math.floor((seconds % 86_400) / 3600)
  // From a day on the minutes are dropped: 89 999 s is 1 day and 0 full hours, and reads as one
  // day.
  if (days > 0) return hours > 0 ? `${days} 天 ${hours} 小时` : `${days} 天`
  return hoursAndMinutes(seconds)
}

export function formatLongRemaining(ms: number): string {
  const seconds = wholeSeconds(ms)
  // Hours are not folded into days here: 176 400 s reads as 49 hours.
  if (seconds >= 3600) return hoursAndMinutes(seconds)
  return seconds >= 60 ? `${Math.floor(seconds / 60)} 分钟` : '不到 1 分钟'
}

function hoursAndMinutes(seconds: number): string {
  const hours = Math.floor(seconds / 3600)
  const minutes = Math.floor((seconds % 3600) / 60)
  return minutes > 0 ? `${hours} 小时 ${minutes} 分` : `${hours} 小时`
}

export function formatStartDate(time: TimeText): string | null {
  const ms = timeOf(time)
  return ms === null ? null : localDate(ms, '-')
}

export function formatStartClock(time: TimeText): string | null {
  const ms = timeOf(time)
  return ms === null ? null : `${clockText(ms)}:${twoDigits(new Date(ms).getSeconds())}`
}

export function formatStartMoment(time: TimeText): string | null {
  const date = formatStartDate(time)
  // Checking the date is enough, as both halves are read from the same `time`.
  return date && `${date} ${formatStartClock(time)}`
}

/** With its date, where the other moment lies on another day. */
export const formatStartSeenFrom = (other: TimeText, time: TimeText): string | null =>
  formatStartDate(time) === formatStartDate(other) ? formatStartClock(time) : formatStartMoment(time)

export function formatWindowRangeWithDate(from: TimeText, to: TimeText): { date: string; range: string } | null {
  const opens = timeOf(from)
  const closes = timeOf(to)
  if (opens === null || closes === null) return null
  const dates = [localDate(opens, '-'), localDate(closes, '-')] as const
  const clocks = [clockText(opens), clockText(closes)]
  // Compares the local dates, not the length of the window: 23:30 to 00:30 takes an hour but needs
  // both dates.
  return dates[0] === dates[1]
    ? { date: dates[0], range: clocks.join('–') }
    : { date: dates.join(' → '), range: clocks.join(' – ') }
}

/** `withMoment` is false where the planned start already stands beside the text. */
export function describeStaleStart({
  elapsedMs,
  plannedStartTime,
  withMoment = true,
}: {
  elapsedMs: number
  plannedStartTime: TimeText
  withMoment?: boolean
}): string {
  const elapsed = formatElapsedLong(elapsedMs)
  // An unreadable start gives null as well, and so falls back to the sentence without a moment.
  const moment = withMoment ? formatStartMoment(plannedStartTime) : null
  return moment
    ? `发车表写的是 ${moment}，已过去 ${elapsed}，请与赛会确认。`
    : `发车表给出的时间已过去 ${elapsed}，请与赛会确认。`
}
