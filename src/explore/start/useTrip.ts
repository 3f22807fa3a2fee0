import { useEffect } from 'react'
import { onNetworkReturn } from '@/platform/network'
import type { SignedInUser } from '@/session/authSession'
import { useLoaded } from '@/ui/useLoaded'
import type { ExploreTrip } from '../exploreTrip'
import { fetchTrip } from '../tripApi'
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
  try {
    const trip = await fetchTrip(routeId, accessToken)
    const isStored = useExploreTripStore.getState().userId === userId && (await store.cacheTrip(trip))
    return { trip, isOffline: false, isStored }
  } catch (error) {
    const { userId: owner, prepared } = useExploreTripStore.getState()
    const trip = owner === userId && prepared[routeId]
    if (!trip) throw error
    return { trip, isOffline: true, isStored: true }
  }
}

/** The route prepared for a run: the server's, or without network the phone's copy. */
export function useTrip(routeId: string, user: SignedInUser) {
  const loaded = useLoaded(`${user.userId} ${routeId}`, () => load(routeId, user), '加载失败，请稍后重试。')
  const { data, reload } = loaded
  const isCopy = data?.isOffline === true
  useEffect(() => (isCopy ? onNetworkReturn(reload) : undefined), [isCopy, reload])
  return loaded
}
