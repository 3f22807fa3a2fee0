/*
 * Wraps the finishing of a stage for the hub: it guards against double calls, opens the completion
 * page after a first finish and reloads the stage tasks afterwards. The same path serves the
 * deferred finish and a direct call.
 */
import { useRouter } from 'expo-router'
import { useRef, useState } from 'react'
import { useWorkbenchStore } from '@/events/workbenchStore'
import { isExecutionActive } from '@/execution/executionState'
import { useExecutionStore } from '@/execution/executionStore'
import type { FinishNote } from '@/execution/finish/finishRules'
import { finishCurrentStage } from '@/execution/finish/finishStage'
import { useDeferredFinish } from '@/execution/finish/useDeferredFinish'
import { totalDistanceM } from '@/execution/odometer'
import { currentAccessToken } from '@/session/signedInUser'

/** Ends the stage that is driven, ten seconds after it was asked for, or sends what is left of one that has ended. */
export function useStageEnd() {
  const router = useRouter()
  const [isEnding, setIsEnding] = useState(false)
  // A ref changes at once, whereas isEnding only shows after the next render; a second call in
  // between is turned away by the ref.
  const isBusy = useRef(false)

  async function confirmEndStage(note: FinishNote | null = null, { navigate = true } = {}) {
    const accessToken = currentAccessToken()
    if (!accessToken || isBusy.current) return
    isBusy.current = true
    setIsEnding(true)
    const { execution, odometer } = useExecutionStore.getState()
    // Read before finishing, since that changes the status. A later call that only sends leftovers
    // finds the run inactive and opens no page.
    const isFirst = isExecutionActive(execution.status)
    const distanceM = String(Math.round(totalDistanceM(odometer)))
    try {
      await finishCurrentStage({ accessToken, note })
      // Fetched afresh, because the execution taken above is a snapshot from before the finish.
      const { status } = useExecutionStore.getState().execution
      if (navigate && isFirst && (status === 'completed' || status === 'sync_failed')) {
        router.push({ pathname: '/stage-complete', params: { distanceM } })
      }
    } finally {
      isBusy.current = false
      setIsEnding(false)
      // Runs after a failure, too, so the list is reloaded either way; nobody waits for it.
      const { selectedEventId, loadStageTasks } = useWorkbenchStore.getState()
      if (selectedEventId) void loadStageTasks(accessToken, selectedEventId)
    }
  }

  const deferred = useDeferredFinish((note, { unmounted }) => void confirmEndStage(note, { navigate: !unmounted }))
  return { isEnding, confirmEndStage, ...deferred }
}
