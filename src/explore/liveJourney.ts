import { create } from '@/platform/store'

interface LiveJourney {
  userId: string
  routeName: string
  isPaused: boolean
}

interface EndedJourney {
  userId: string
  activityId: string
  routeId: string
  routeName: string
  /** Given up on the way. */
  early: boolean
}

interface LiveJourneyState {
  /** The journey that is under way. */
  live: LiveJourney | null
  /** The journey that has ended here, as long as the server's lists tell of it as under way. */
  ended: EndedJourney | null
  /** The phone has no room for the journey. */
  isUnsaved: boolean
  /** The user whose trips have been read from the phone: until then nobody knows whether one is under way. */
  readFor: string | null
}

/**
 * What every page may ask about the journey. The store that runs it tells it here, so that nobody loads that store to
 * learn that there is none.
 */
export const useLiveJourney = create<LiveJourneyState>()(() => ({
  live: null,
  ended: null,
  isUnsaved: false,
  readFor: null,
}))

/** Whether a journey is being recorded, under which the app must not be reloaded. */
export function isJourneyRunning(): boolean {
  const { live } = useLiveJourney.getState()
  return live !== null && !live.isPaused
}
