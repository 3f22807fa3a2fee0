import { now } from './clock'
import { RanvikTime } from './sensors/ranvikTime'

export { countsSleep } from './sensors/ranvikTime'

/**
 * Whole ms since some moment, although both sources count in parts of them: what is told by it goes to the server, which
 * takes no others. No change of the phone's time touches it, and on a phone it counts sleep as well.
 */
export const monotonicNow = (): number => Math.round(RanvikTime?.elapsedRealtime() ?? performance.now())

const clockStart = now() - monotonicNow()

/** The phone's time as it was when the app started, going on evenly whatever is done to the phone's clock since. */
export const steadyNow = (): number => clockStart + monotonicNow()
