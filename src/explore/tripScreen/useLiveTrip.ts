import { useEffect, useMemo, useRef } from 'react'
import type { SignedInUser } from '@/session/authSession'
import { useNow } from '@/ui/useNow'
import { checkedKeys, doneTaskKeys } from '../journey/journeyCounts'
import type { LocalJourney } from '../journey/localJourney'
import { useGuidePath } from '../location/useGuidePath'
import { forecastFinish, progressOf } from '../trip/completion'
import type { ExploreTrip } from '../trip/exploreTrip'
import { pointAtAlong, REPLAN_OFF_ROUTE_M } from '../trip/routeLine'
import { useExploreTripStore } from '../tripStore'
import { liveTripOf } from './liveTrip'

const CLOCK_MS = 1000
/** The way back is planned anew in steps, not with every fix. */
const BACK_STEP_M = 50

export type LiveRun = ReturnType<typeof useLiveTrip>

/** Everything that the trip screen knows at this moment. */
export function useLiveTrip(trip: ExploreTrip, journey: LocalJourney, { accessToken }: SignedInUser) {
  const here = useExploreTripStore((state) => state.here)
  const stillSince = useExploreTripStore((state) => state.stillSince)
  const now = useNow(CLOCK_MS)

  // The same sets until something in them changes: new ones would draw all markers and rows anew, with every fix.
  const { checkins, tasks } = journey
  const checked = useMemo(() => checkedKeys({ checkins } as LocalJourney), [checkins])
  const done = useMemo(() => doneTaskKeys({ tasks } as LocalJourney), [tasks])
  const furthest = useRef<number | null>(null)
  const live = liveTripOf({ trip, journey, checked, here, stillSince, furthestM: furthest.current, now })
  useEffect(() => {
    furthest.current = live.furthestM
  })

  const seenAt = useRef(here)
  useEffect(() => {
    if (here) seenAt.current = here
  }, [here])
  const { lastFix } = journey
  const pausedAt = useMemo(
    () => lastFix && { ...lastFix, accuracyM: null, headingDeg: null, speedMps: null, isMock: false },
    [lastFix],
  )

  const backAlongM =
    live.offRouteM !== null && live.location ? Math.round(live.location.alongM / BACK_STEP_M) * BACK_STEP_M : null
  const backToRoute = useMemo(
    () => (backAlongM === null ? null : pointAtAlong(trip.line, backAlongM)),
    [trip, backAlongM],
  )
  const { drawn: plan } = useGuidePath({
    accessToken,
    from: here,
    to: backToRoute,
    mode: trip.planMode,
    enabled: live.offRouteM !== null && live.offRouteM > REPLAN_OFF_ROUTE_M,
  })

  return {
    ...live,
    trip,
    journey,
    here,
    /** Where the map shows the user: during a pause no positions come, and that is where it began. */
    shownHere: here ?? (journey.status === 'paused' ? (seenAt.current ?? pausedAt) : null),
    stillSince,
    now,
    checked,
    done,
    progress: useMemo(() => progressOf(trip, checked, done), [trip, checked, done]),
    forecast: useMemo(() => forecastFinish(trip, checked, done), [trip, checked, done]),
    backToRoute,
    guidePath: plan?.line ?? null,
    remainingM: live.walkedAlongM === null ? null : Math.max(0, trip.distanceM - live.walkedAlongM),
  }
}
