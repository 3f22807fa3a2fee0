import type { SignedInUser } from '@/session/authSession'
import { type Loaded, useLoaded } from '@/ui/loading/useLoaded'
import type { ExploreTrip } from '../trip/exploreTrip'
import { fetchTrip } from '../trip/tripApi'
import { useExploreTripStore } from '../tripStore'

export interface LoadedTrip {
  trip: ExploreTrip
  /** It is the copy of an earlier visit. */
  isOffline: boolean
  /** Whether it will be there after a restart. */
  isStored: boolean
}

async function load(routeId: string, { userId, accessToken }: SignedInUser): Promise<LoadedTrip> {
  const store = useExploreTripStore.getState()
  await store.hydrate(userId)
  const trip = await fetchTrip(routeId, accessToken)
  const isStored = useExploreTripStore.getState().userId === userId && (await store.cacheTrip(trip))
  return { trip, isOffline: false, isStored }
}

/** The route prepared for a run: the server's; until that can be had, the phone's copy. */
export function useTrip(routeId: string, user: SignedInUser): Loaded<LoadedTrip> {
  const loaded = useLoaded(`trip ${routeId} ${user.userId}`, () => load(routeId, user), '加载失败，请稍后重试。')
  const copy = useExploreTripStore(({ userId, prepared }) => (userId === user.userId ? prepared[routeId] : undefined))
  if (!loaded.error || !copy) return loaded
  return { ...loaded, data: { trip: copy, isOffline: true, isStored: true }, error: null }
}
