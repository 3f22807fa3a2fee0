import { useEffect } from 'react'
import { useAuthStore } from '@/accounts/session/authStore'
import { useIngestionStore } from '@/capture/ingestionStore'
import { useWorkbenchStore } from '@/events/workbenchStore'

/**
 * Tells the capture store whose track it records and for which event. Not before that user's unsent track is
 * restored: a new context would take the place of the stored one.
 */
export function useTrackContext(restoredUserId: string | null): void {
  const userId = useAuthStore((state) => state.session?.user.id)
  const cachedUserId = useWorkbenchStore((state) => (state.cacheHydrated ? state.activeUserId : null))
  const eventId = useWorkbenchStore((state) => state.selectedEventId)

  useEffect(() => {
    if (!userId || restoredUserId !== userId || cachedUserId !== userId) return
    useIngestionStore.getState().setTrackContext({ eventId, userId, stageId: null, roadbookVersionId: null })
  }, [userId, restoredUserId, cachedUserId, eventId])
}
