import { useEffect, useMemo } from 'react'
import { useSignedInUser } from '@/session/signedInUser'
import type { ExploreTrip } from './trip/exploreTrip'
import { useExploreTripStore } from './tripStore'

/** Whether the store holds this user's trips and journey; it is brought to. */
export function useOwnTrips(userId: string | undefined): boolean {
  useEffect(() => {
    if (userId) void useExploreTripStore.getState().hydrate(userId)
  }, [userId])
  return useExploreTripStore((state) => state.hydrated && state.userId === userId)
}

/** The trips with which the signed-in user can set off without network. */
export function useStoredTrips(): ExploreTrip[] {
  const userId = useSignedInUser()?.userId
  const isRead = useOwnTrips(userId)
  const prepared = useExploreTripStore((state) => state.prepared)
  return useMemo(() => (isRead ? Object.values(prepared) : []), [isRead, prepared])
}
