import { twoDigits } from '@/ui/texts/localTime'
import { splitTime } from '../page/timeText'

// Time controls: the crew has to check in within the one minute that begins at the target time.

/** How long before the target it rings. @public */
export const REMINDERS_MS = [120_000, 30_000, 0] as const

const MINUTE_MS = 60_000
const HOUR_MS = 3_600_000
const DAY_MS = 86_400_000
const BEIJING_MS = 8 * HOUR_MS

export interface TimeControl {
  id: string
  name: string
  /** Null when the target follows from the control before. */
  targetAt: number | null
  /** The ideal time from the control before. */
  driveMs: number | null
  /** When the crew checked in. */
  actualAt: number | null
  /** `actualAt` was read off the phone's own clock, before that was corrected. */
  stampedUncorrected?: true
}

/** @public */
export const floorToMinute = (ms: number): number => Math.floor(ms / MINUTE_MS) * MINUTE_MS

/** Each control's target: its own, or the ideal time after the minute of the check-in before. */
export function resolveTargets(cards: readonly TimeControl[]): (number | null)[] {
  const targets: (number | null)[] = []
  for (const [index, { targetAt, driveMs }] of cards.entries()) {
    const before = cards[index - 1]
    const from = before?.actualAt == null ? (targets[index - 1] ?? null) : floorToMinute(before.actualAt)
    if (targetAt !== null) targets.push(Math.floor(targetAt / 1000) * 1000)
    else targets.push(driveMs === null || from === null ? null : from + driveMs)
  }
  return targets
}

export type CheckIn = { kind: 'on_time' } | { kind: 'early' | 'late'; minutes: number }

export function checkInResult(targetAt: number, actualAt: number): CheckIn {
  if (actualAt < targetAt) return { kind: 'early', minutes: Math.ceil((targetAt - actualAt) / MINUTE_MS) }
  const minutes = Math.floor((actualAt - targetAt) / MINUTE_MS)
  return minutes === 0 ? { kind: 'on_time' } : { kind: 'late', minutes }
}

/** The first control with a target at which nobody has checked in; -1 when there is none. */
export const nextControlIndex = (cards: readonly TimeControl[], targets: readonly (number | null)[]): number =>
  cards.findIndex(({ actualAt }, index) => actualAt === null && (targets[index] ?? null) !== null)

export type CountdownPhase = 'waiting' | 'in_window' | 'passed'

export const countdownPhase = (targetAt: number, now: number): CountdownPhase =>
  now < targetAt ? 'waiting' : now < targetAt + MINUTE_MS ? 'in_window' : 'passed'

/** The reminder whose moment has come since `previousNow`; the earliest if there are several. */
export const crossedReminder = (targetAt: number, previousNow: number, now: number): number | null =>
  REMINDERS_MS.find((before) => targetAt - before > previousNow && targetAt - before <= now) ?? null

/** A time of day in Beijing, on the day of `now`. */
export function parseClockTime(text: string, now: number): number | null {
  const [hours = 24, minutes = 0, seconds = 0] = splitTime(text) ?? []
  if (hours > 23) return null
  const midnight = Math.floor((now + BEIJING_MS) / DAY_MS) * DAY_MS - BEIJING_MS
  return midnight + hours * HOUR_MS + minutes * MINUTE_MS + seconds * 1000
}

/** The same time of day, on the day that brings it nearest to `moment`. */
const nearestTo = (moment: number, time: number) => time + Math.round((moment - time) / DAY_MS) * DAY_MS

/** A time of day that lies further back when it is entered is the next day's: 07:30, written down at 20:00. */
const LONGEST_BACK_MS = 6 * HOUR_MS
/** Around midnight an edited card may move back to the day before. */
const NEAR_MS = 3 * HOUR_MS

interface Surroundings {
  /** When the crew checked in at an edited card, and what it stood for until now. */
  actualAt: number | null
  oldTarget: number | null
  /** The target of the control before. */
  previousTarget: number | null
  now: number
}

/** The target that a time of day stands for. */
export function targetFor(text: string, around: Surroundings): number | null {
  const { actualAt, oldTarget, previousTarget, now } = around
  const time = parseClockTime(text, now)
  if (time === null || time === oldTarget) return time
  if (actualAt !== null) return nearestTo(actualAt, time)
  const isNear = (moment: number) => Math.abs(moment - now) <= NEAR_MS
  if (oldTarget !== null && isNear(oldTarget) && isNear(time - DAY_MS)) return time - DAY_MS
  const earliest = Math.max(now, previousTarget ?? now) - LONGEST_BACK_MS
  return time + Math.max(0, Math.ceil((earliest - time) / DAY_MS)) * DAY_MS
}

export function parseDriveTime(text: string): number | null {
  const parts = splitTime(text)
  return parts && parts[0] * HOUR_MS + parts[1] * MINUTE_MS + parts[2] * 1000
}

/** A driving time: 1:30, or 1:30:30 where there are seconds. */
export function formatDriveTime(ms: number): string {
  const total = Math.round(ms / 1000)
  const seconds = total % 60 === 0 ? '' : `:${twoDigits(total % 60)}`
  return `${Math.floor(total / 3600)}:${twoDigits(Math.floor(total / 60) % 60)}${seconds}`
}
