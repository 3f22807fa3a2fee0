import { now } from '@/platform/clock'
import { inPresentPeriod } from './deviceTime'

/** Device clock minus satellite time. */
let offsetMs = 0

/** Takes the time from the receiver: `at` is what the phone's clock said then. */
export function setSatelliteClock(satelliteTime: number, at: number): void {
  if (satelliteTime > 0 && Number.isFinite(at)) offsetMs = at - inPresentPeriod(satelliteTime)
}

/** The phone's clock as the satellites correct it. By this, not by the phone's own, one can tell how old a point is. */
export const satelliteNow = (): number => now() - offsetMs
