import { useEffect, useState } from 'react'
import { useIngestionStore } from '@/capture/ingestionStore'
import { offerToGoOn } from '@/capture/recordingDialogs'
import { awaitsStart } from '@/execution/executionState'
import { useExecutionStore } from '@/execution/executionStore'
import { now } from '@/platform/clock'
import { useAuthStore } from '@/session/authStore'

/** No start queue is longer. */
const START_QUEUE_MS = 30 * 60_000

/** A driver who has passed the check waits for the start: the GPS goes on unasked, since it finds the start line. */
function goOnOrAsk(): void {
  const { cutOffAt, trackId, resumeCollecting } = useIngestionStore.getState()
  const { status, context } = useExecutionStore.getState().execution
  const isChecked = awaitsStart(status) && context?.trackId === trackId
  if (isChecked && cutOffAt !== null && now() - cutOffAt < START_QUEUE_MS) void resumeCollecting()
  else offerToGoOn()
}

/** Restores the user's unsent track. Returns the user for whom that has settled, successfully or not. */
export function useCaptureRestore(): string | null {
  const userId = useAuthStore((state) => (state.isHydrated ? (state.session?.user.id ?? null) : null))
  const [restoredUserId, setRestoredUserId] = useState<string | null>(null)
  const isRunKnown = useExecutionStore((state) => state.isHydrated && state.nodePassQueueUserId === userId)

  useEffect(() => {
    if (!userId) return
    let current = true
    const settled = () => {
      if (current) setRestoredUserId(userId)
    }
    useIngestionStore.getState().hydrateOfflineQueue(userId).then(settled, settled)
    return () => {
      current = false
    }
  }, [userId])

  const isRestored = userId !== null && restoredUserId === userId && isRunKnown
  useEffect(() => {
    if (isRestored) goOnOrAsk()
  }, [isRestored])

  return restoredUserId
}
