import { arrivalOf, CLOCKS_AGREE_MS, type Moment, type TripFix } from '../location/tripFix'
import { stepDistanceM } from '../trip/distance'
import type { LocalJourney } from './localJourney'

/** @public */
export const POINT_MIN_INTERVAL_MS = 1000
/** @public */
export const POINT_MIN_STEP_M = 3
/** Somebody who stands still leaves a point every so often. */
const STANDING_INTERVAL_MS = 5000
/** @public */
export const ODOMETER_MAX_ACCURACY_M = 50
/** Nobody gets so far between two fixes. @public */
export const ODOMETER_MAX_JUMP_M = 200

/** Below this speed somebody stands still, and the position only wavers around the place. */
const STANDING_MPS = 0.5
const WAVERING_M = 10

const isWavering = ({ speedMps, accuracyM }: TripFix, stepM: number): boolean =>
  speedMps !== null && speedMps < STANDING_MPS && stepM < Math.max(WAVERING_M, 2 * (accuracyM ?? 0))

/** The time between two fixes by their own clock; by when they came, where that has jumped or they have two of them. */
function msBetween(earlier: Moment, later: Moment): number {
  const byFix = later.at - earlier.at
  const byArrival = arrivalOf(later) - arrivalOf(earlier)
  return Math.abs(byFix - byArrival) <= CLOCKS_AGREE_MS ? byFix : byArrival
}

/** Takes a fix into the track and the odometer. */
export function acceptFix(journey: LocalJourney, fix: TripFix): LocalJourney {
  if (journey.status !== 'running') return journey
  const { lastFix, nextSequenceNo } = journey
  const stepM = lastFix ? stepDistanceM(lastFix, fix) : 0
  if (lastFix) {
    const passedMs = msBetween(lastFix, fix)
    const leastMs = stepM < POINT_MIN_STEP_M ? STANDING_INTERVAL_MS : POINT_MIN_INTERVAL_MS
    // A phone whose clock was set back must not hold up the track.
    if (passedMs < leastMs && passedMs > -CLOCKS_AGREE_MS) return journey
  }
  const isGood = fix.accuracyM === null || fix.accuracyM <= ODOMETER_MAX_ACCURACY_M
  const measuredFrom = lastFix?.standsAt ?? lastFix
  const wayM = measuredFrom ? stepDistanceM(measuredFrom, fix) : 0
  const standsAt = measuredFrom && isWavering(fix, wayM) ? { lat: measuredFrom.lat, lng: measuredFrom.lng } : null
  const counts = isGood && !standsAt && wayM < ODOMETER_MAX_JUMP_M
  const { lat, lng, at, accuracyM, speedMps, isMock } = fix
  const point = { sequenceNo: nextSequenceNo, deviceTime: at, lat, lng, accuracyM, speedMps, isMock }
  return {
    ...journey,
    walkedM: journey.walkedM + (counts ? wayM : 0),
    lastFix: isGood ? { lat, lng, at, arrivedAt: arrivalOf(fix), ...(standsAt && { standsAt }) } : lastFix,
    nextSequenceNo: nextSequenceNo + 1,
    points: journey.uploadScope === 'full' ? [...journey.points, point] : journey.points,
  }
}
