import { RanvikTime } from './sensors/ranvikTime'

/** ms since some moment. No change of the phone's time touches it, and on a phone it counts sleep as well. */
export const monotonicNow = (): number => RanvikTime?.elapsedRealtime() ?? performance.now()
