import { useEffect, useMemo } from 'react'
import { useSignedInUser } from '@/session/signedInUser'
import type { ExploreTrip } from './exploreTrip'
import { useExploreTripStore } from './tripStore'

/** The trips with which the signed-in user can set off without network. */
export function useStoredTrips(): ExploreTrip[] {
  const userId = useSignedInUser()?.userId
  useEffect(() => {
    if (userId) void useExploreTripStore.getState().hydrate(userId)
  }, [userId])
  const prepared = useExploreTripStore((state) => (state.userId === userId ? state.prepared : null))
  return useMemo(() => Object.values(prepared ?? {}), [prepared])
}
