import { useEffect } from 'react'
import { useIngestionStore } from '@/capture/ingestionStore'
import { useWorkbenchStore } from '@/events/workbenchStore'
import { useAuthStore } from '@/session/authStore'

/**
 * Tells the ingestion store whose track it records, for which event and stage. Not before that user's unsent track is
 * restored: a new context would take the place of the stored one.
 */
export function useTrackContext(restoredUserId: string | null): void {
  const userId = useAuthStore((state) => state.session?.user.id)
  const cachedUserId = useWorkbenchStore((state) => (state.cacheHydrated ? state.activeUserId : null))
  const eventId = useWorkbenchStore((state) => state.selectedEventId)
  const isOpen = useWorkbenchStore(
    ({ selectedEventId, eventsStatus }) => selectedEventId === null && ['idle', 'loading'].includes(eventsStatus),
  )
  const roadbook = useWorkbenchStore(selectStageRoadbook)
  const stageId = roadbook?.stage?.id ?? null
  const roadbookVersionId = roadbook?.currentVersion.id ?? null

  useEffect(() => {
    if (!userId || restoredUserId !== userId || cachedUserId !== userId) return
    useIngestionStore.getState().setTrackContext({ eventId, userId, stageId, roadbookVersionId, isOpen })
  }, [userId, restoredUserId, cachedUserId, eventId, stageId, roadbookVersionId, isOpen])
}

type Workbench = ReturnType<typeof useWorkbenchStore.getState>

/** The selected stage counts once its roadbook is on the phone, and only under its own event. */
function selectStageRoadbook({ selectedEventId, selectedStageId, stageRoadbookCache }: Workbench) {
  const roadbook = selectedStageId ? stageRoadbookCache[selectedStageId] : undefined
  return roadbook?.event.eventId === selectedEventId ? roadbook : undefined
}
