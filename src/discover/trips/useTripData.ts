import { useCallback, useEffect, useRef, useState } from 'react'
import { fetchPendingRegistrations, type PendingRegistration } from '@/events/registration/pendingRegistrations'
import { useWorkbenchStore } from '@/events/workbenchStore'
import { now } from '@/platform/clock'
import { useResultsSeenStore } from '@/results/resultsSeenStore'
import type { SignedInUser } from '@/session/authSession'
import { signedInUserId } from '@/session/signedInUser'
import { useOnShown } from '@/ui/loading/useOnShown'
import {
  fetchMyExploreActivities,
  loadCachedExploreTrips,
  type MyExploreActivity,
  saveCachedExploreTrips,
} from './myExploreActivities'

const EVENTS_STAY_FRESH_MS = 60_000

interface Pending {
  race: PendingRegistration[]
  explore: PendingRegistration[]
}

/** What the trips tab loads for one user: whose page this is never changes, another user has a page of their own. */
export function useTripData({ userId, accessToken }: SignedInUser) {
  const [pending, setPending] = useState<Pending>({ race: [], explore: [] })
  const [activities, setActivities] = useState<MyExploreActivity[]>([])
  // They came when the app started, which may be long ago when the tab is opened for the first time.
  const eventsLoadedAt = useWorkbenchStore.getState().eventsAskedAt ?? now()
  const held = useRef({ pending, hasArrived: false, eventsLoadedAt, isGone: false }).current
  const isOver = useCallback(() => held.isGone || signedInUserId() !== userId, [held, userId])

  const reloadEvents = useCallback(async () => {
    const { downloadingEventId, loadEvents } = useWorkbenchStore.getState()
    if (downloadingEventId !== null) return
    held.eventsLoadedAt = now()
    await loadEvents(accessToken)
  }, [held, accessToken])

  const loadActivities = useCallback(async () => {
    const answer = await fetchMyExploreActivities(accessToken)
    if (!answer || isOver()) return
    held.hasArrived = true
    setActivities(answer)
    void saveCachedExploreTrips(userId, answer)
  }, [held, isOver, userId, accessToken])

  const loadPending = useCallback(async () => {
    const [race, explore] = await Promise.all([
      fetchPendingRegistrations(accessToken, 'race'),
      fetchPendingRegistrations(accessToken, 'explore'),
    ])
    if (isOver()) return
    const before = held.pending
    // A list that didn't come tells nothing, and leaves what is there.
    held.pending = { race: race ?? before.race, explore: explore ?? before.explore }
    setPending(held.pending)
    // One that is gone was decided: it may be an event by now.
    await Promise.all([
      held.pending.race.length < before.race.length && reloadEvents(),
      held.pending.explore.length < before.explore.length && loadActivities(),
    ])
  }, [held, isOver, accessToken, reloadEvents, loadActivities])

  useEffect(() => {
    held.isGone = false
    void loadCachedExploreTrips(userId).then((cached) => {
      if (!held.hasArrived && !isOver()) setActivities(cached)
    })
    return () => {
      held.isGone = true
    }
  }, [held, isOver, userId])

  useOnShown(
    useCallback(() => {
      void loadPending()
      void loadActivities()
      const askedAt = Math.min(held.eventsLoadedAt, useWorkbenchStore.getState().eventsAskedAt ?? held.eventsLoadedAt)
      if (now() - askedAt > EVENTS_STAY_FRESH_MS) void reloadEvents()
    }, [held, loadPending, loadActivities, reloadEvents]),
  )

  const reload = () => {
    const results = useResultsSeenStore.getState().refresh(accessToken, userId)
    return Promise.all([reloadEvents(), loadPending(), loadActivities(), results])
  }

  /** A navigator who has said yes takes part, or waits for the organiser together with the driver. */
  const reloadRaces = () => void Promise.all([reloadEvents(), loadPending()])

  return { pending, activities, reload, reloadEvents, reloadRaces }
}
