import { useEffect, useState } from 'react'
import { fetchPendingRegistrations, type PendingRegistration } from '@/events/registration/pendingRegistrations'
import type { RegistrationKind } from '@/events/registration/registrationBar'
import { useMyEvents } from '@/events/useMyEvents'
import type { SignedInUser } from '@/session/authSession'
import { useLoaded } from '@/ui/loading/useLoaded'
import {
  fetchMyExploreActivities,
  loadCachedExploreTrips,
  type MyExploreActivity,
  saveCachedExploreTrips,
} from './myExploreActivities'

const NO_REGISTRATIONS: PendingRegistration[] = []

/** What the trips tab loads for one user: whose page this is never changes, another user has a page of their own. */
export function useTripData(user: SignedInUser) {
  const { userId, accessToken } = user
  const joined = useLoaded(
    `explore-trips ${userId}`,
    () => fetchMyExploreActivities(accessToken),
    '探索活动加载失败。',
    { show: (activities) => void saveCachedExploreTrips(userId, activities) },
  )
  const cached = useCachedTrips(userId)
  return {
    events: useMyEvents(user),
    activities: joined.data ?? cached,
    pending: { race: usePending('race', userId, accessToken), explore: usePending('explore', userId, accessToken) },
  }
}

/** A registration that the organiser has decided on is in the lists of events instead, which are asked for with it. */
const usePending = (kind: RegistrationKind, userId: string, accessToken: string) =>
  useLoaded(`registrations ${kind} ${userId}`, () => fetchPendingRegistrations(accessToken, kind), '').data ??
  NO_REGISTRATIONS

/** What the phone remembers, until the server's list is there. */
function useCachedTrips(userId: string): MyExploreActivity[] {
  const [cached, setCached] = useState<MyExploreActivity[]>([])
  useEffect(() => {
    void loadCachedExploreTrips(userId).then(setCached)
  }, [userId])
  return cached
}
