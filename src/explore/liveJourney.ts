import { create } from '@/platform/store'

interface LiveJourney {
  userId: string
  routeName: string
  isPaused: boolean
}

interface LiveJourneyState {
  /** The journey that is under way. */
  live: LiveJourney | null
  /** The phone has no room for it. */
  isUnsaved: boolean
  /** Whose trips the phone has read: until then nobody knows whether one is under way. */
  readFor: string | null
}

/**
 * What every page may ask about the journey. The store that runs it tells it here, so that nobody loads that store to
 * learn that there is none.
 */
export const useLiveJourney = create<LiveJourneyState>()(() => ({ live: null, isUnsaved: false, readFor: null }))

/** The app must not be reloaded under it. */
export function isJourneyRunning(): boolean {
  const { live } = useLiveJourney.getState()
  return live !== null && !live.isPaused
}
