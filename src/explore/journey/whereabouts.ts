import { arrivalOf, isOvertaken, type TripFix } from '../location/tripFix'
import { stepDistanceM } from '../trip/distance'

const MOVING_MPS = 0.8
const MOVING_M = 5

function isMoving(fix: TripFix, before: TripFix | null): boolean {
  if (fix.speedMps !== null) return fix.speedMps > MOVING_MPS
  return before === null || stepDistanceM(before, fix) > MOVING_M
}

export interface Whereabouts {
  here: TripFix | null
  /** Since when the user hasn't moved, by the phone's clock. */
  stillSince: number | null
}

/** Null for a fix that comes too late. */
export function whereaboutsAfter(fix: TripFix, { here, stillSince }: Whereabouts): Whereabouts | null {
  if (isOvertaken(fix, here)) return null
  return { here: fix, stillSince: isMoving(fix, here) ? null : (stillSince ?? arrivalOf(fix)) }
}
