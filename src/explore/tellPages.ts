import { shallow } from 'zustand/shallow'
import { setUnderWay } from '@/platform/clock'
import { askAgain } from '@/server/answers'
import { isUnsent } from './journey/journeyCounts'
import type { Journeys } from './journey/journeysFile'
import { useLiveJourney } from './liveJourney'

interface Told extends Pick<Journeys, 'trip' | 'journey'> {
  userId: string | null
  hydrated: boolean
  isUnsaved: boolean
}

/** The lists that the server gives are being asked for anew, since it has heard of the end of a journey. */
let isSettling = false

/** Tells `liveJourney.ts` what pages may ask about the journey without loading the store that runs it. */
export function tellPages(read: () => Told): void {
  const { userId, hydrated, trip, journey, isUnsaved } = read()
  const isLive = userId !== null && trip !== null && journey !== null && journey.status !== 'finished'
  // A trip waits for who has signed out on the way.
  if (hydrated && userId !== null) setUnderWay('trip', isLive)
  const before = useLiveJourney.getState()
  const live = isLive ? { userId, routeName: trip.routeName, isPaused: journey.status === 'paused' } : null
  const isUnheard = userId !== null && trip !== null && journey?.finish != null && isUnsent(journey.finish)
  const endedBefore = before.ended?.userId === userId ? before.ended : null
  if (endedBefore && !isUnheard && !isSettling) {
    isSettling = true
    void askAgain().then(() => {
      isSettling = false
      useLiveJourney.setState({ ended: null })
      tellPages(read)
    })
  }
  const { activityId = '', routeId = '', routeName = '' } = trip ?? {}
  const ended = isUnheard ? { userId, activityId, routeId, routeName } : isSettling ? endedBefore : null
  const told = {
    live: shallow(before.live, live) ? before.live : live,
    ended: shallow(before.ended, ended) ? before.ended : ended,
    isUnsaved,
    readFor: hydrated ? userId : null,
  }
  if (!shallow(before, told)) useLiveJourney.setState(told)
}
