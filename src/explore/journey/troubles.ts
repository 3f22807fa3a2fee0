import { now } from '@/platform/clock'
import { fetchMyJourneys, isPermanentTripError, TripRequestError } from '../trip/tripApi'
import { retryRefused } from './journeyCounts'
import { type JourneyInSync, journeyOf } from './journeyInSync'

// When a journey's record is given up: at once where the server says that it will never take it, else after half an hour
// in which it took all the others. A journey that is over, and of which it takes nothing any more, is set aside as a
// whole: it is offered again by itself, and keeps no other from beginning.

/** What a service answers for a moment that is being replaced, and one with a fault, or a closed door, for always. */
export const isDoubtful = (error: unknown): error is TripRequestError =>
  error instanceof TripRequestError && (error.status >= 500 || [400, 403, 404, 410].includes(error.status))

/** The user may no longer take part. While the journey is under way that can still change. */
const isForbidden = (error: unknown) => error instanceof TripRequestError && error.status === 403

/** What has failed for so long will not get through by itself. */
const GIVEN_UP_AFTER_MS = 1_800_000
/** Tries that lie farther apart had no network between them, or the app was away. */
const TRIES_APART_MS = 600_000

/** The key for a journey as a whole. */
const ALL = 'all'

/** What of a journey keeps failing, as one pass over it sees it. */
export class Troubles {
  private isWell: Promise<boolean> | null = null
  /** The parts of a batch of points that was given up don't take half an hour each. */
  private readonly givenUp = new Set<string>()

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
    if (!isDoubtful(error)) return isPermanentTripError(error)
    // All of it waits for the first part that gets through.
    if (journeyOf(this.sync).refusal !== null) return false
    // Unlike the others, this one is no server that is busy again.
    if (error.status === 400 && this.givenUp.has(key)) return true
    if ((isForbidden(error) && !this.isOver) || !(await this.isServerWell())) return false
    const [isLasting, isAllLasting] = [this.note(key), this.note(ALL)]
    // Under way it can wait: where nothing gets through, it isn't the one record.
    const isGivenUp = isLasting && (this.isOver || !isAllLasting)
    if (isGivenUp) this.givenUp.add(key)
    else if (this.isOver && isAllLasting) this.sync.change((journey) => ({ ...journey, refusal: error.message }))
    return isGivenUp
  }

  /** Whether it has failed for so long by now that it is given up. */
  private note(key: string): boolean {
    const { lastedMs, at } = journeyOf(this.sync).troubles?.[key] ?? { lastedMs: 0, at: now() }
    const passedMs = now() - at
    // Also when the clock was set.
    const isSameTrouble = passedMs >= 0 && passedMs <= TRIES_APART_MS
    const trouble = { lastedMs: lastedMs + (isSameTrouble ? passedMs : 0), at: now() }
    this.sync.change((journey) => ({ ...journey, troubles: { ...journey.troubles, [key]: trouble } }))
    return trouble.lastedMs >= GIVEN_UP_AFTER_MS
  }

  async isCreationRefused(error: unknown): Promise<boolean> {
    if (isPermanentTripError(error) || (isForbidden(error) && this.isOver)) return true
    return this.isFinal('creation', error)
  }

  /** What was given up of a journey that is set aside as a whole has another try, in its own place. */
  beginAgain(): void {
    if (journeyOf(this.sync).refusal !== null) this.sync.change(retryRefused)
  }

  /** It has got through. */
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
