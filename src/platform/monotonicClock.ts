import { RanvikTime } from './sensors/ranvikTime'

export { countsSleep } from './sensors/ranvikTime'

/**
 * Tells how long something takes: ms since some moment, by a clock that nobody can set and that on a phone counts sleep as
 * well. Rounded, since the server takes only whole ones.
 */
export const monotonicNow = (): number => Math.round(RanvikTime?.elapsedRealtime() ?? performance.now())

/** Another number each time the phone is switched on; null where nobody counts. */
export const bootCount = (): number | null => RanvikTime?.bootCount() ?? null
