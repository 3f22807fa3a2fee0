import { accumulateSample, DEFAULT_ODOMETER_CONFIG, INITIAL_ODOMETER, type Odometer } from '@/execution/odometer'
import type { ToolLocation } from '../toolLocation'

// The way along which a section is measured. A tripmaster that is set to zero costs it nothing.

export interface SectionPath {
  /** The last position that counted; the next step begins there. */
  from: Odometer['lastSample']
  /** When the car was there, by the corrected clock. */
  fromAt: number
  /** The last position that is exact enough to count. */
  exact: ToolLocation | null
}

export const NO_PATH: SectionPath = { from: null, fromAt: 0, exact: null }

/** A position with its own times: by the clock that stamped it, and by the corrected one. */
interface Made {
  deviceTime: number
  madeAt: number
}

/** `movedM` is not calibrated. */
export function stepPath(path: SectionPath, location: ToolLocation, { deviceTime, madeAt }: Made) {
  const { lat, lng, accuracyM, speedMps } = location
  if (accuracyM !== null && accuracyM > DEFAULT_ODOMETER_CONFIG.accuracyLimitM) return { path, movedM: 0 }
  const before = { ...INITIAL_ODOMETER, lastSample: path.from }
  const { lastSample: from, rawTraveledM } = accumulateSample(before, { lat, lng, accuracyM, speedMps, deviceTime })
  const fromAt = from === path.from ? path.fromAt : madeAt
  return { path: { from, fromAt, exact: location }, movedM: rawTraveledM }
}

/** Slower than this, a receiver can't tell driving from standing. */
const SLOWEST_MPS = 0.5
const LONGEST_MS = 2000

/** How far the car has probably come since the last position that counted; negative for a moment before that. */
export function aheadM({ fromAt, exact }: SectionPath, now: number): number {
  const speedMps = exact?.speedMps ?? 0
  if (speedMps < SLOWEST_MPS) return 0
  return (speedMps * Math.min(LONGEST_MS, Math.max(-LONGEST_MS, now - fromAt))) / 1000
}

/** A position that comes later than this has a time that means nothing, as that of old receivers. */
const LATEST_MS = 10_000

/** How old a position is. Some have the phone's time and some the satellites'; the clock that fits is the right one. */
export function positionAge(timestamp: number, clocks: readonly number[]): number {
  const ages = clocks.map((clock) => clock - timestamp).filter((age) => age >= 0 && age <= LATEST_MS)
  return ages.length > 0 ? Math.min(...ages) : 0
}
