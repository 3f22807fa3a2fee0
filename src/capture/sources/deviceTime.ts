/** Receivers count weeks modulo 1024; old ones report a time that is whole periods behind. */
export const GPS_WEEK_ROLLOVER_MS = 1024 * 7 * 24 * 3600 * 1000
const TOLERANCE_MS = 24 * 3600 * 1000
const YEAR_MS = 366 * 24 * 3600 * 1000

/** The app was built later than this: an earlier time of a receiver is periods behind, one of the phone is wrong. */
const BUILT_AFTER = Date.UTC(2026, 0, 1)

/** A satellite time in the present period. */
export function inPresentPeriod(satelliteTime: number): number {
  const periods = Math.ceil((BUILT_AFTER - satelliteTime) / GPS_WEEK_ROLLOVER_MS)
  return satelliteTime + Math.max(0, periods) * GPS_WEEK_ROLLOVER_MS
}

/**
 * The time of a fix, brought into the present period; a time that can't be right gives way to the device clock, unless
 * that one can't be right either.
 */
export function normalizeDeviceTime(fixTime: number, now: number): number {
  if (!Number.isFinite(fixTime) || fixTime <= 0) return now
  if (Math.abs(now - fixTime) <= TOLERANCE_MS) return fixTime
  const present = inPresentPeriod(fixTime)
  if (now < BUILT_AFTER) return present
  const periods = Math.max(0, Math.round((now - present) / GPS_WEEK_ROLLOVER_MS))
  const corrected = present + periods * GPS_WEEK_ROLLOVER_MS
  return Math.abs(now - corrected) <= TOLERANCE_MS ? corrected : now
}

/**
 * By how much the times of a log are behind. A log may be old, so it moves as a whole, and only to an end within the
 * last year.
 */
export function findLogDelay(endTime: number, now: number): number {
  const delay = inPresentPeriod(endTime) - endTime
  const age = now - (endTime + delay)
  return age >= -TOLERANCE_MS && age <= YEAR_MS ? delay : 0
}
