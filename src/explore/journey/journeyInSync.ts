import type { ServerJourney } from '../trip/serverJourney'
import type { LocalJourney } from './localJourney'
import type { JourneyTrip } from './runFile'

/** The journey that a pass works on, as it stands at each moment. */
export interface JourneyInSync {
  trip: JourneyTrip
  /** Null once the pass may not go on: another user, or the journey is gone. */
  read(): LocalJourney | null
  change(change: (journey: LocalJourney) => LocalJourney): void
  /** The server's own record of it. */
  show(record: ServerJourney): void
  /** Whether something new came after its turn, which doesn't stand behind all that is left. */
  isOvertaken(): boolean
  token: string
}

/** The pass has lost its journey. */
export class JourneyLeft extends Error {}

export function journeyOf(sync: JourneyInSync): LocalJourney {
  const journey = sync.read()
  if (!journey) throw new JourneyLeft()
  return journey
}
