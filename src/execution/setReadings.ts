import { now } from '@/platform/clock'
import { monotonicNow } from '@/platform/monotonicClock'
import { DEFAULT_ODOMETER_CONFIG, isAccurate, type Odometer, type OdometerSample } from './odometer'

// What the crew sets between two fixes has to stand: the step to the next one began before.

type Reading = 'total' | 'partial'

export interface SettableOdometer extends Odometer {
  /** When readings were set that no fix has come after yet, by the time of the fixes. None where the car stood. */
  setAt?: Partial<Record<Reading, number>> | null
}

/**
 * The last fix that an odometer could count, also where the car had not moved. What is set is dated by it and by how long
 * ago it came, so that it doesn't matter what the phone's clock says.
 */
export class LastFix {
  private fix: { deviceTime: number; arrivedAt: number; stands: boolean } | null = null

  /** `arrivedAt` is a monotonic time. */
  see(sample: OdometerSample, config = DEFAULT_ODOMETER_CONFIG, arrivedAt: number = monotonicNow()): void {
    const { deviceTime, speedMps } = sample
    const drives = speedMps !== null && speedMps >= config.stationarySpeedMps
    if (isAccurate(sample, config)) this.fix = { deviceTime, arrivedAt, stands: speedMps !== null && !drives }
    else if (this.fix && drives) this.fix.stands = false
  }

  /** Remembers until the next step that a reading was set just now. */
  dateSet<O extends SettableOdometer>(odometer: O, reading: Reading): O {
    const { fix } = this
    const { lastSample: last, setAt } = odometer
    if (!last || fix?.stands) return { ...odometer, setAt: { ...setAt, [reading]: undefined } }
    // Without a fix since the app's start nothing else tells how long the step lasts already.
    const at = fix ? fix.deviceTime + monotonicNow() - fix.arrivedAt : now()
    // Until the last fix the car had not left the place of the last one that counted.
    const deviceTime = Math.max(last.deviceTime, fix?.deviceTime ?? 0)
    return { ...odometer, lastSample: { ...last, deviceTime }, setAt: { ...setAt, [reading]: at } }
  }
}

/** Takes off the readings what of the step from `before` was driven until they were set, and is in them already. */
export function keepSetReadings<O extends SettableOdometer>(before: O, next: O, deviceTime: number): O {
  const { setAt, lastSample: last } = before
  if (!setAt || next.lastSample === last) return next
  const stepM = next.rawTraveledM - before.rawTraveledM
  const drivenUntil = (at: number | undefined) => {
    if (at === undefined || !last || stepM === 0) return 0
    const share = (at - last.deviceTime) / (deviceTime - last.deviceTime)
    return stepM * Math.min(1, Math.max(0, share))
  }
  return {
    ...next,
    totalOffsetM: next.totalOffsetM + drivenUntil(setAt.total),
    partialAnchorM: next.partialAnchorM + drivenUntil(setAt.partial),
    setAt: null,
  }
}
