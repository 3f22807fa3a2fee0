import { RanvikTime } from './sensors/ranvikTime'

export { countsSleep } from './sensors/ranvikTime'

/**
 * For how long something takes: whole ms since some moment, although both sources count in parts of them, since what is
 * told by it goes to the server, which takes no others. Nobody can set it, and on a phone it counts sleep as well.
 */
export const monotonicNow = (): number => Math.round(RanvikTime?.elapsedRealtime() ?? performance.now())

/** Another number each time the phone is switched on; null where nobody counts. */
export const bootCount = (): number | null => RanvikTime?.bootCount() ?? null
