import { atMost } from '@/platform/patience'
import { ask, type Question, RARELY_MS } from '@/server/answers'
import type { SignedInUser } from '@/session/authSession'
import { type Loaded, useQuestion } from '@/ui/loading/useLoaded'
import type { ExploreTrip } from '../trip/exploreTrip'
import { fetchTrip, isTripRefused } from '../trip/tripApi'
import { PATIENCE_MS, useExploreTripStore } from '../tripStore'
import { useIsLate } from '../useIsLate'

const EVERY_MS = 2 * RARELY_MS

export interface LoadedTrip {
  trip: ExploreTrip
  /** The trip is the phone's copy, from an earlier visit. */
  isOffline: boolean
  /** Whether the trip will be there after a restart. */
  isStored: boolean
  /** The server's answer is still to come, and may be a refusal. */
  isAwaited?: boolean
}

/** What the phone has of the route, be it only because the user is on the way. */
function copyOf(routeId: string, userId: string): ExploreTrip | null {
  const { userId: owner, prepared, trip, journey } = useExploreTripStore.getState()
  if (owner !== userId) return null
  const underWay = journey && journey.status !== 'finished' && trip?.routeId === routeId ? trip : null
  return prepared[routeId] ?? underWay
}

async function load(routeId: string, { userId, accessToken }: SignedInUser): Promise<LoadedTrip> {
  const store = useExploreTripStore.getState()
  await store.hydrate(userId)
  const asked = await fetchTrip(routeId, accessToken).catch((error) => {
    const copy = isTripRefused(error) && copyOf(routeId, userId)
    if (!copy) throw error
    // Whoever is under way still gets back to the journey from here.
    return { refused: { ...copy, canStart: false, startBlockReason: error.detail } }
  })
  if ('refused' in asked) return { trip: asked.refused, isOffline: false, isStored: true }
  const isStored = useExploreTripStore.getState().userId === userId && (await store.cacheTrip(asked))
  return { trip: asked, isOffline: false, isStored }
}

const tripOf = (routeId: string, user: SignedInUser): Question<LoadedTrip> => ({
  key: `trip ${routeId}`,
  whose: user.userId,
  load: () => load(routeId, user),
  everyMs: EVERY_MS,
})

/** The route as the server has it now; null when that can't be told in time. */
export async function askForTrip(routeId: string, user: SignedInUser): Promise<ExploreTrip | null> {
  const latest = await atMost(PATIENCE_MS, ask(tripOf(routeId, user)))
  return latest?.trip ?? null
}

/** For a page that goes by the phone's copy, which the page before has just asked for: what the operator has changed since. */
export const useLatestTrip = (copy: ExploreTrip, user: SignedInUser): ExploreTrip =>
  useQuestion({ ...tripOf(copy.routeId, user), restMs: EVERY_MS }, '').data?.trip ?? copy

/** The route prepared for a run: the server's; until that can be had, and when it takes long, the phone's copy. */
export function useTrip(routeId: string, user: SignedInUser): Loaded<LoadedTrip> {
  const loaded = useQuestion(tripOf(routeId, user), '加载失败，请稍后重试。')
  const copy = useExploreTripStore(() => copyOf(routeId, user.userId))
  const isLate = useIsLate(!loaded.data && !loaded.error)
  // A refusal still holds when the network is gone.
  const hasFailed = loaded.error !== null && loaded.data?.trip.canStart !== false
  if (!copy || !(isLate || hasFailed)) return loaded
  return { ...loaded, data: { trip: copy, isOffline: true, isStored: true, isAwaited: isLate }, error: null }
}
