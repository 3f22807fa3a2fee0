import { arrivalOf, type TripFix } from '../location/tripFix'
import type { Position } from '../trip/exploreTrip'
import { passAfter, passesBy } from '../trip/routeLine'
import type { LocalJourney, ReachedPlace } from './localJourney'

/** Without positions for so long, nobody knows which way somebody went. */
const ABSENT_MS = 60_000
const FASTEST_MPS = 40
const MOVING_MPS = 1

const isAlong = (headingDeg: number, courseDeg: number) => Math.cos(((headingDeg - courseDeg) * Math.PI) / 180) > 0

/**
 * How far somebody has come. Where the way comes by more than once, the place reached before tells which time it is. After
 * an absence the direction of movement does; else somebody who walks back would seem to be on the way home.
 */
function reachedAfter(
  line: readonly Position[],
  fix: TripFix,
  { reached, walkedM }: Pick<LocalJourney, 'reached' | 'walkedM'>,
): ReachedPlace | null {
  const passes = passesBy(line, fix)
  const beforeM = reached?.alongM ?? walkedM
  const awayMs = reached ? Math.abs(arrivalOf(fix) - reached.at) : 0
  let pass = passAfter(passes, beforeM)
  if (awayMs > ABSENT_MS) {
    if (!pass) return reached
    const { headingDeg, speedMps } = fix
    if (passes.length > 1 && speedMps !== null) {
      if (headingDeg === null || speedMps < MOVING_MPS) return reached
      const farthestM = beforeM + (awayMs / 1000) * FASTEST_MPS
      const possible = passes.filter(({ alongM, courseDeg }) => alongM <= farthestM && isAlong(headingDeg, courseDeg))
      pass = passAfter(possible, beforeM) ?? pass
    }
  }
  if (!pass) return reached && { ...reached, at: arrivalOf(fix) }
  return { alongM: Math.max(reached?.alongM ?? 0, pass.alongM), at: arrivalOf(fix) }
}

export const withReached = (journey: LocalJourney, line: readonly Position[], fix: TripFix): LocalJourney => ({
  ...journey,
  reached: reachedAfter(line, fix, journey),
})
