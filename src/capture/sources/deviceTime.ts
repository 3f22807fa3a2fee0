/** Receivers count weeks modulo 1024; old ones report a time that is whole periods behind. */
export const GPS_WEEK_ROLLOVER_MS = 1024 * 7 * 24 * 3600 * 1000
const TOLERANCE_MS = 24 * 3600 * 1000

/** The time of a fix, brought into the present period; a time that can't be right gives way to the device clock. */
export function normalizeDeviceTime(fixTime: number, now: number): number {
  if (!Number.isFinite(fixTime) || fixTime <= 0) return now
  const periods = Math.max(0, Math.round((now - fixTime) / GPS_WEEK_ROLLOVER_MS))
  const corrected = fixTime + periods * GPS_WEEK_ROLLOVER_MS
  return Math.abs(now - corrected) <= TOLERANCE_MS ? corrected : now
}
