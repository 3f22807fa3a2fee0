import { useEffect, useRef } from 'react'
import { loadPendingRegistrations, type PendingRegistration } from '@/events/registration/pendingRegistrations'
import type { RegistrationKind } from '@/events/registration/registration'
import { useMyEvents } from '@/events/useMyEvents'
import { askAgain } from '@/server/answers'
import type { SignedInUser } from '@/session/authSession'
import { type Loaded, useLoaded } from '@/ui/loading/useLoaded'
import { loadCachedExploreTrips, loadMyExploreActivities, saveCachedExploreTrips } from './myExploreActivities'

const NO_REGISTRATIONS: PendingRegistration[] = []
/** A user who was on another tab for a moment doesn't load the events anew. */
const EVENTS_REST_MS = 60_000

/** What the trips tab loads. `user` never changes: another user has a page of their own. */
export function useTripData(user: SignedInUser) {
  const { userId, accessToken } = user
  const joined = useLoaded('explore-trips', () => loadMyExploreActivities(accessToken), '探索活动加载失败。', {
    show: (activities) => void saveCachedExploreTrips(userId, activities),
  })
  // What the phone remembers, until the server's list is there.
  const cached = useLoaded(joined.data ? null : 'stored explore-trips', () => loadCachedExploreTrips(userId), '')
  const events = useMyEvents(user, { restMs: EVENTS_REST_MS })
  const race = usePending('race', accessToken)
  const explore = usePending('explore', accessToken)
  useDecisions((race.data?.length ?? 0) + (explore.data?.length ?? 0))
  const lists: Loaded<unknown>[] = [events, joined, race, explore]
  const unknown = lists.filter(({ data, error }) => data === null || error !== null)
  return {
    /** For its failure: the page shows the events that are in the workbench. */
    events,
    activities: joined.data ?? cached.data ?? [],
    pending: { race: race.data ?? NO_REGISTRATIONS, explore: explore.data ?? NO_REGISTRATIONS },
    /** A list whose last try failed, or that is still to come; only without one it can be said that all are empty. */
    missing: unknown.find(({ error }) => error !== null) ?? unknown[0] ?? null,
  }
}

const usePending = (kind: RegistrationKind, accessToken: string) =>
  useLoaded(`registrations ${kind}`, () => loadPendingRegistrations(accessToken, kind), '报名列表加载失败。')

/** A registration that the organiser has accepted moves to the lists of events, which are then asked for anew. */
function useDecisions(waiting: number) {
  const before = useRef(waiting)
  useEffect(() => {
    if (waiting < before.current) void askAgain()
    before.current = waiting
  }, [waiting])
}
