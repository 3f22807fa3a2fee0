import type { LocalJourney } from '../journey/localJourney'
import type { Whereabouts } from '../journey/whereabouts'
import { FINISH_RADIUS_M, inFinishZone } from '../trip/completion'
import { approxDistanceM } from '../trip/distance'
import type { ExploreTrip, Position, TripPoint } from '../trip/exploreTrip'
import { locateOnWay, OFF_ROUTE_M, ON_THE_WAY_M } from '../trip/routeLine'
import { approachOf, type Checked, finishPoint, nextTarget, START_RADIUS_M, startOf, targetsOf } from '../trip/targets'

// What the trip screen makes of the journey and the position, every second.

interface Moment extends Whereabouts {
  trip: ExploreTrip
  journey: Pick<LocalJourney, 'status' | 'walkedM' | 'reached'>
  checked: Checked
  /** What the moment before gave. */
  furthestM: number | null
  now: number
}

export function liveTripOf({ trip, journey, checked, here, stillSince, furthestM, now }: Moment) {
  const isRunning = journey.status === 'running'
  const cameToM = journey.reached?.alongM ?? furthestM ?? journey.walkedM
  const location = here && locateOnWay(trip.line, here, cameToM)
  const isOnTheWay = location !== null && location.offsetM < ON_THE_WAY_M
  const reachedM = isOnTheWay ? Math.max(furthestM ?? 0, location.alongM) : furthestM
  const walkedAlongM = location && (reachedM ?? 0)
  const shownAlongM = reachedM ?? journey.reached?.alongM ?? walkedAlongM
  const next = nextTarget(trip, checked, shownAlongM, here)
  const accuracyM = here?.accuracyM ?? null
  return {
    /** The farthest place on the way that was reached while the screen is shown. */
    furthestM: reachedM,
    location,
    /** Null until the position is known. */
    walkedAlongM,
    /** The walked distance for list and map, which stay as they are while no position comes, as during a pause. */
    shownAlongM,
    /** The next target, which the list marks. */
    next,
    approach: isRunning ? approachOf({ trip, here, accuracyM, checked, next }) : null,
    /** Null as long as the user is on the route. */
    offRouteM: isRunning && location && location.offsetM > OFF_ROUTE_M ? location.offsetM : null,
    isInFinishZone:
      isRunning &&
      inFinishZone({ trip, here, checked, stillSince, now }) &&
      mayBeFinish(trip, checked, Math.max(reachedM ?? 0, journey.reached?.alongM ?? 0, journey.walkedM)),
  }
}

/**
 * A loop begins where it ends. Whoever stands there has come round after half of the way, be it beside its line, or with
 * all other points that count.
 */
function mayBeFinish(trip: ExploreTrip, checked: Checked, cameM: number): boolean {
  const start = startOf(trip)
  const finish = finishPoint(trip)
  const zoneM = START_RADIUS_M + Math.max(finish?.radiusM ?? 0, FINISH_RADIUS_M)
  if (!start || !finish || approxDistanceM(start, finish) > zoneM || cameM >= trip.distanceM / 2) return true
  const others = targetsOf(trip).filter((point) => point !== finish)
  const required = others.filter(({ checkin }) => checkin === 'required')
  const counting = required.length > 0 ? required : others
  return counting.length > 0 && counting.every(({ pointKey }) => checked.has(pointKey))
}

/** So far beyond its radius a point counts as left, and its check-in is offered anew on the next arrival. */
const REARM_M = 60

/** The points whose prompt was shown and that have not been left since. */
export function stillPrompted(prompted: ReadonlySet<string>, trip: ExploreTrip, here: Position): Set<string> {
  const isNear = ({ pointKey, radiusM, ...point }: TripPoint) =>
    prompted.has(pointKey) && approxDistanceM(point, here) <= radiusM + REARM_M
  return new Set(trip.points.filter(isNear).map(({ pointKey }) => pointKey))
}

const GAP_WORTH_TELLING_MS = 30_000

/** What to tell somebody who comes back to a running journey. */
export const gapNotice = (awayMs: number): string | null =>
  awayMs > GAP_WORTH_TELLING_MS
    ? `刚才离开了 ${Math.round(awayMs / 60_000)} 分钟，这段没记轨迹。走的时候让Ranvik留在前台、屏幕亮着`
    : null
