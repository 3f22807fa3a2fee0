import { router } from 'expo-router'
import { useEffect, useRef, useState } from 'react'
import { useWorkbenchStore } from '@/events/workbenchStore'
import { currentAccessToken } from '@/session/signedInUser'
import { isExecutionActive } from '../executionState'
import { useExecutionStore } from '../executionStore'
import { totalDistanceM } from '../odometer'
import { stageEnds } from './confirmedEnd'
import type { FinishNote } from './finishRules'
import { finishCurrentStage, type StageFinish } from './finishStage'
import { useDeferredFinish } from './useDeferredFinish'

interface StageEndOptions extends Pick<StageFinish, 'remoteTrack'> {
  /** How the page makes way for the one that sums the stage up. */
  leadOn: 'push' | 'replace'
}

/** Ends the stage that is driven, ten seconds after it was asked for, or sends what is left of one that has ended. */
export function useStageEnd({ leadOn, remoteTrack }: StageEndOptions) {
  const [isEnding, setIsEnding] = useState(false)
  const isBusy = useRef(false)
  const isLeft = useRef(false)
  useEffect(() => {
    isLeft.current = false
    return () => {
      isLeft.current = true
    }
  }, [])

  /** A driver who signs out within the ten seconds ends the stage with the next sign-in. */
  async function confirmFinish(note: FinishNote | null = null): Promise<void> {
    const accessToken = currentAccessToken()
    if (!accessToken || isBusy.current) return
    isBusy.current = true
    setIsEnding(true)
    const { execution, odometer } = useExecutionStore.getState()
    const isFirst = isExecutionActive(execution.status)
    const distanceM = String(Math.round(totalDistanceM(odometer)))
    try {
      await finishCurrentStage({ accessToken, remoteTrack, note })
      const { status } = useExecutionStore.getState().execution
      // Sending can take minutes. A driver who has left the page meanwhile stays where they are.
      if (!isLeft.current && isFirst && (status === 'completed' || status === 'sync_failed')) {
        router[leadOn]({ pathname: '/stage-complete', params: { distanceM } })
      }
    } finally {
      isBusy.current = false
      setIsEnding(false)
      const { selectedEventId, loadStageTasks } = useWorkbenchStore.getState()
      const latestToken = currentAccessToken()
      if (selectedEventId && latestToken) void loadStageTasks(latestToken, selectedEventId)
    }
  }

  const run = useExecutionStore((state) => state.execution.context?.trackId ?? null)
  const deferred = useDeferredFinish(confirmFinish, { ends: stageEnds, run })
  return { isEnding, confirmFinish, ...deferred }
}
