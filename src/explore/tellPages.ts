import { shallow } from 'zustand/shallow'
import { setUnderWay } from '@/platform/clock'
import { askAgain } from '@/server/answers'
import { isUnsent } from './journey/journeyCounts'
import type { Journeys } from './journey/journeysFile'
import { useLiveJourney } from './liveJourney'
import type { ExploreTrip } from './trip/exploreTrip'

interface Told extends Pick<Journeys, 'trip' | 'journey'> {
  userId: string | null
  hydrated: boolean
  isUnsaved: boolean
}

/** The lists that the server gives are being asked for anew, since it has heard of the end of a journey. */
let isSettling = false

const routeOf = ({ activityId, routeId, routeName }: ExploreTrip) => ({ activityId, routeId, routeName })

/** Tells `liveJourney.ts` what pages may ask about the journey without loading the store that runs it. */
export function tellPages(read: () => Told): void {
  const { userId, hydrated, trip, journey, isUnsaved } = read()
  const isLive = userId !== null && trip !== null && journey !== null && journey.status !== 'finished'
  // A trip waits for who has signed out on the way.
  if (hydrated && userId !== null) setUnderWay('trip', isLive)
  const before = useLiveJourney.getState()
  const live = isLive ? { userId, routeName: trip.routeName, isPaused: journey.status === 'paused' } : null
  const finish = journey?.finish && isUnsent(journey.finish) ? journey.finish : null
  const unheard = userId !== null && trip && finish ? { userId, ...routeOf(trip), early: finish.early } : null
  const endedBefore = before.ended?.userId === userId ? before.ended : null
  if (endedBefore && !unheard && !isSettling) {
    isSettling = true
    void askAgain().then(() => {
      isSettling = false
      useLiveJourney.setState({ ended: null })
      tellPages(read)
    })
  }
  const ended = unheard ?? (isSettling ? endedBefore : null)
  const told = {
    live: shallow(before.live, live) ? before.live : live,
    ended: shallow(before.ended, ended) ? before.ended : ended,
    isUnsaved,
    readFor: hydrated ? userId : null,
  }
  if (!shallow(before, told)) useLiveJourney.setState(told)
}
