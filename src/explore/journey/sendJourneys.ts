import { now } from '@/platform/clock'
import { growingWaits } from '@/platform/growingWaits'
import { signedInUserId } from '@/session/signedInUser'
import { afterRecord } from './journeyActions'
import { failedCount, fullySynced, pendingCounts } from './journeyCounts'
import type { JourneyInSync } from './journeyInSync'
import type { Journeys, JourneyTrip } from './journeysFile'
import type { LocalJourney } from './localJourney'
import { isLookDue, sendJourney } from './sendJourney'

interface OwnedJourneys extends Journeys {
  userId: string | null
  hydrated: boolean
}

interface Store {
  getState: () => OwnedJourneys
  setState: (changes: Partial<Journeys>) => void
}

/**
 * In the order in which they are sent. The latest goes first once the server has it; before, it can't begin until the
 * earlier ones have ended.
 */
function journeysOf({ trip, journey, refused }: Journeys): { trip: JourneyTrip; journey: LocalJourney }[] {
  const latest = trip && journey ? [{ trip, journey }] : []
  return journey?.serverId ? [...latest, ...refused] : [...refused, ...latest]
}

export type Waits = ReturnType<typeof growingWaits>

/** A journey that the server won't have is offered again by itself, longer apart each time. */
const isDue = (journey: LocalJourney, waits: Waits): boolean =>
  journey.refusal === null ? !fullySynced(journey) || isLookDue(journey) : waits.isOver(journey.clientJourneyId)

/** Whether anything is to be sent or asked now. */
export const hasWork = (all: Journeys, waits: Waits): boolean =>
  journeysOf(all).some(({ journey }) => isDue(journey, waits))

/** Whether the last try left something behind. A journey that is refused as a whole has waits of its own. */
export const hasTrouble = (all: Journeys): boolean =>
  journeysOf(all).some(({ journey }) => journey.syncIssue !== null && journey.refusal === null)

/** A journey as the pass works on it: the latest one, or by now among the earlier ones. */
function journeyInSync(
  store: Store,
  { userId, token, id }: { userId: string; token: string; id: string },
  trip: JourneyTrip,
  { isOvertaken, onChange }: { isOvertaken: () => boolean; onChange: () => void },
): JourneyInSync {
  const isOwn = (journey: LocalJourney | null) => journey?.clientJourneyId === id
  const read = () => {
    const state = store.getState()
    if (state.userId !== userId || signedInUserId() !== userId) return null
    return journeysOf(state).find(({ journey }) => isOwn(journey))?.journey ?? null
  }
  const change: JourneyInSync['change'] = (by) => {
    // What the server answered before the user left counts all the same.
    const { userId: owner, journey, refused } = store.getState()
    if (owner !== userId) return
    if (journey && isOwn(journey)) store.setState({ journey: by(journey) })
    else if (refused.some((one) => isOwn(one.journey))) {
      store.setState({
        refused: refused.map((one) => (isOwn(one.journey) ? { ...one, journey: by(one.journey) } : one)),
      })
    }
    onChange()
  }
  return {
    trip,
    token,
    read,
    isOvertaken,
    change,
    show(server) {
      const { userId: owner, journey } = store.getState()
      if (owner === userId && isOwn(journey)) store.setState({ server })
      change((one) => afterRecord(one, server, now()))
    },
  }
}

/** One pass over all that waits. The token has to be that of the user whose journeys these are. */
export async function flushOnce(
  token: string | null,
  read: Store['getState'],
  set: Store['setState'],
  save: () => void,
  waits: Waits = growingWaits(),
): Promise<void> {
  const store = { getState: read, setState: set }
  const { userId } = read()
  if (!token || userId === null || signedInUserId() !== userId) return
  const newest = () => pendingCounts(store.getState().journey).records
  const { journey: latest } = store.getState()
  /** How much the latest journey had left after its turn. */
  let known = latest?.serverId && !isDue(latest, waits) ? newest() : Number.POSITIVE_INFINITY
  // A check-in made meanwhile doesn't wait behind forty pictures or an earlier trip: the next pass begins with it.
  const isOvertaken = () => newest() > known
  const photos: (() => Promise<void>)[] = []
  for (const { journey, trip } of journeysOf(store.getState())) {
    if (!isDue(journey, waits)) continue
    const id = journey.clientJourneyId
    const sync = journeyInSync(store, { userId, token, id }, trip, { isOvertaken, onChange: save })
    const wasOver = journey.finish?.synced === true
    const sendPhotos = await sendJourney(sync)
    // The server may have waited for the end of this one before it takes another.
    if (!wasOver && sync.read()?.finish?.synced) waits.beginAnew()
    if (isOvertaken()) break
    if (sendPhotos) photos.push(sendPhotos)
    if (sync.read()?.refusal) waits.failed(id)
    else waits.succeeded(id)
    if (id === latest?.clientJourneyId) known = newest()
  }
  for (const sendPhotos of photos) await sendPhotos()
  const { userId: owner, refused } = store.getState()
  const left = refused.filter(({ journey }) => !fullySynced(journey) || failedCount(journey) > 0)
  if (owner === userId && left.length < refused.length) store.setState({ refused: left })
}
