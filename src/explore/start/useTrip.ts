import type { SignedInUser } from '@/session/authSession'
import { useLoaded } from '@/ui/useLoaded'
import type { ExploreTrip } from '../exploreTrip'
import { fetchTrip } from '../tripApi'
import { useExploreTripStore } from '../tripStore'

interface LoadedTrip {
  trip: ExploreTrip
  /** It is the copy of an earlier visit. */
  isOffline: boolean
}

async function load(routeId: string, { userId, accessToken }: SignedInUser): Promise<LoadedTrip> {
  const store = useExploreTripStore.getState()
  await store.hydrate(userId)
  try {
    const trip = await fetchTrip(routeId, accessToken)
    if (useExploreTripStore.getState().userId === userId) store.cacheTrip(trip)
    return { trip, isOffline: false }
  } catch (error) {
    const { userId: owner, prepared } = useExploreTripStore.getState()
    const trip = owner === userId && prepared[routeId]
    if (!trip) throw error
    return { trip, isOffline: true }
  }
}

/** The route prepared for a run: the server's, or without network the phone's copy. */
export const useTrip = (routeId: string, user: SignedInUser) =>
  useLoaded(`${user.userId} ${routeId}`, () => load(routeId, user), '加载失败，请稍后重试。')
