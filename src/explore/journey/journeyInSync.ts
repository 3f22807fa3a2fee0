import type { ServerJourney } from '../trip/serverJourney'
import type { JourneyTrip } from './journeysFile'
import type { LocalJourney } from './localJourney'

/** The journey that a pass works on, as it stands at each moment. */
export interface JourneyInSync {
  trip: JourneyTrip
  /** Null once the pass may not go on: another user, or the journey is gone. */
  read(): LocalJourney | null
  change(change: (journey: LocalJourney) => LocalJourney): void
  /** Takes in what the server says of the journey. */
  show(record: ServerJourney): void
  /** Whether the user has done something meanwhile that mustn't wait until the pass is through. */
  isOvertaken(): boolean
  token: string
}

/** Ends a pass whose journey is gone, or whose user has left. */
export class JourneyLeft extends Error {}

export function journeyOf(sync: JourneyInSync): LocalJourney {
  const journey = sync.read()
  if (!journey) throw new JourneyLeft()
  return journey
}
