/*
 * Sends what still waits of a user's journeys and keeps the store in step with the answers.
 * flushOnce lists the journeys, skips those that aren't due and hands each of the others to
 * sendJourney behind a JourneyInSync. That object holds no journey itself: it looks it up by id in
 * the store on each call, since the journey may stand elsewhere, or belong to nobody who is signed
 * in, once an answer comes. The outcome goes to the waits, which decide when a refused journey is
 * due again.
 */
import { now } from '@/platform/clock'
import { growingWaits } from '@/platform/growingWaits'
import { signedInUserId } from '@/session/signedInUser'
import { endedElsewhere } from './journeyActions'
import { failedCount, fullySynced } from './journeyCounts'
import type { JourneyInSync } from './journeyInSync'
import { isLookDue, sendJourney } from './journeySync'
import type { LocalJourney } from './localJourney'
import type { JourneyTrip, Runs } from './runFile'

export interface OwnedRuns extends Runs {
  userId: string | null
  hydrated: boolean
}

interface Store {
  getState: () => OwnedRuns
  setState: (changes: Partial<Runs>) => void
}

const journeysOf = ({ trip, journey, refused }: Runs): { trip: JourneyTrip; journey: LocalJourney }[] =>
  trip && journey ? [...refused, { trip, journey }] : [...refused]

export type Waits = ReturnType<typeof growingWaits>

/** A journey that the server won't have is offered again by itself, longer apart each time. */
const isDue = (journey: LocalJourney, waits: Waits): boolean =>
  journey.refusal === null ? !fullySynced(journey) || isLookDue(journey) : waits.isOver(journey.clientJourneyId)

/** Whether anything is to be sent or asked now. */
export const hasWork = (runs: Runs, waits: Waits): boolean =>
  journeysOf(runs).some(({ journey }) => isDue(journey, waits))

/** One of the user's journeys, wherever it stands by now. */
function journeyInSync(
  store: Store,
  { userId, token, id }: { userId: string; token: string; id: string },
  trip: JourneyTrip,
  onChange: () => void,
): JourneyInSync {
  const isOwn = (journey: LocalJourney | null) => journey?.clientJourneyId === id
  const read = () => {
    const state = store.getState()
    // Both the owner of the store and the signed-in user can change while a request is under way,
    // and one may change before the other.
    if (state.userId !== userId || signedInUserId() !== userId) return null
    return journeysOf(state).find(({ journey }) => isOwn(journey))?.journey ?? null
  }
  return {
    trip,
    token,
    read,
    change(change) {
      // What was answered before the user left is known all the same.
      const { userId: owner, journey, refused } = store.getState()
      if (owner !== userId) return
      // The change is applied to the journey as the store holds it now, not as it was sent, so
      // that what was recorded during the request isn't lost.
      if (journey && isOwn(journey)) store.setState({ journey: change(journey) })
      else if (refused.some((one) => isOwn(one.journey))) {
        store.setState({
          refused: refused.map((one) => (isOwn(one.journey) ? { ...one, journey: change(one.journey) } : one)),
        })
      }
      onChange()
    },
    show(server) {
      const { userId: owner, journey } = store.getState()
      if (owner === userId && journey && isOwn(journey)) {
        store.setState({ server, journey: endedElsewhere(journey, server, now()) })
      }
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
  // The list is taken once: isDue judges each journey as it stood when the pass began, and one
  // that is added meanwhile has to wait for another pass.
  for (const { journey, trip } of journeysOf(store.getState())) {
    if (!isDue(journey, waits)) continue
    const id = journey.clientJourneyId
    const sync = journeyInSync(store, { userId, token, id }, trip, save)
    await sendJourney(sync)
    // Read anew, because the journey of the list is a copy from before the sending and wouldn't
    // show a new refusal.
    if (sync.read()?.refusal) waits.failed(id)
    else waits.succeeded(id)
  }
  const { userId: owner, refused } = store.getState()
  // A refused journey stays while anything of it is unsent or has failed, so that it can be
  // offered again. Of three, one of which is fully synced without failures, two are left.
  const left = refused.filter(({ journey }) => !fullySynced(journey) || failedCount(journey) > 0)
  if (owner === userId && left.length < refused.length) store.setState({ refused: left })
}
