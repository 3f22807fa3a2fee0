import { now } from '@/platform/clock'
import { isForbidden, meaningOf } from '@/server/meaning'
import { fetchMyJourneys, isPermanentTripError, TripRequestError } from '../trip/tripApi'
import { retryRefused } from './journeyCounts'
import { type JourneyInSync, journeyOf } from './journeyInSync'
import type { Trouble } from './localJourney'

// When a journey's record is given up: at once where the server has looked at it and can't take it, else after half an
// hour in which it took all the others. The end is never given up, nor is a pause while the journey is under way. A journey
// that is over, and of which the server takes nothing any more, or not its end, is set aside: it is offered again by itself,
// and keeps no other from beginning.

/** What has failed for so long will not get through by itself. */
const GIVEN_UP_AFTER_MS = 1_800_000
/** Tries that lie farther apart had no network between them, or the app was away. */
const TRIES_APART_MS = 600_000

/** The key for a journey as a whole. */
const ALL = 'all'

const hasLasted = (trouble?: Trouble): boolean => trouble !== undefined && trouble.lastedMs >= GIVEN_UP_AFTER_MS

/** What of a journey keeps failing, as one pass over it sees it. */
export class Troubles {
  private isWell: Promise<boolean> | null = null

  constructor(private readonly sync: JourneyInSync) {}

  private get isOver(): boolean {
    return journeyOf(this.sync).status === 'finished'
  }

  /** Whether the server does all else, so that a failure is a matter of the one request. */
  isServerWell(): Promise<boolean> {
    this.isWell ??= fetchMyJourneys(this.sync.token, journeyOf(this.sync).routeId).then(
      () => true,
      () => false,
    )
    return this.isWell
  }

  /** Whether to give up what has failed. */
  async isFinal(key: string, error: unknown): Promise<boolean> {
    const meaning = meaningOf(error)
    if (!(error instanceof TripRequestError) || meaning === 'sign in') return false
    // A service that is being replaced answers anything.
    if (!(await this.isServerWell())) return false
    if (meaning === 'faulty' || meaning === 'closed') return true
    // The journey is set aside as a whole: nothing is given up before the first part gets through again.
    if (journeyOf(this.sync).refusal !== null) return false
    // The user may no longer take part. While the journey is under way that can still change.
    if (isForbidden(error) && !this.isOver) return false
    const [isLasting, isAllLasting] = [this.note(key), this.note(ALL)]
    // Where nothing gets through, the fault isn't this one part's. While the journey is under way that can wait.
    const isGivenUp = isLasting && (this.isOver || !isAllLasting)
    if (!isGivenUp && isAllLasting) this.setAside(error)
    return isGivenUp
  }

  /** Sets a journey aside that is over. One that is under way goes on waiting. */
  setAside({ message }: TripRequestError): void {
    if (this.isOver) this.sync.change((journey) => ({ ...journey, refusal: message }))
  }

  /** Notes another failure. Gives whether there have been failures for long enough to give up. */
  private note(key: string): boolean {
    const { lastedMs, at } = journeyOf(this.sync).troubles?.[key] ?? { lastedMs: 0, at: now() }
    const passedMs = now() - at
    // A clock that was set makes it another trouble, too.
    const isSameTrouble = passedMs >= 0 && passedMs <= TRIES_APART_MS
    const trouble = { lastedMs: lastedMs + (isSameTrouble ? passedMs : 0), at: now() }
    this.sync.change((journey) => ({ ...journey, troubles: { ...journey.troubles, [key]: trouble } }))
    return hasLasted(trouble)
  }

  async isCreationRefused(error: unknown): Promise<boolean> {
    if (isPermanentTripError(error) || (isForbidden(error) && this.isOver)) return true
    return this.isFinal('creation', error)
  }

  /** After the server had refused everything, all that was given up meanwhile is sent once more, in its order. */
  beginAgain(): void {
    const { refusal, troubles } = journeyOf(this.sync)
    if (refusal !== null && hasLasted(troubles?.[ALL])) this.sync.change(retryRefused)
  }

  /** To be called when a part has got through. */
  forget(key: string): void {
    const { troubles = {}, refusal } = journeyOf(this.sync)
    if (refusal === null && troubles[key] === undefined && troubles[ALL] === undefined) return
    this.sync.change(({ troubles: { [key]: _, [ALL]: __, ...others } = {}, ...journey }) => ({
      ...journey,
      troubles: others,
      refusal: null,
    }))
  }
}
