import { router } from 'expo-router'
import { useEffect, useRef, useState } from 'react'
import { openStages } from '@/events/openStages'
import { useWorkbenchStore } from '@/events/workbenchStore'
import { currentAccessToken } from '@/session/signedInUser'
import { appAlert } from '@/ui/dialogs/dialogs'
import { isExecutionActive } from '../executionState'
import { useExecutionStore } from '../executionStore'
import { isEndedElsewhere } from '../handover/otherRun'
import { ENDED_ELSEWHERE, takeBackRun } from '../handover/takeBackCheck'
import { totalDistanceM } from '../odometer'
import { stageEnds } from './confirmedEnd'
import type { FinishNote } from './finishRules'
import { finishCurrentStage, type StageFinish } from './finishStage'
import { useDeferredFinish } from './useDeferredFinish'

/** What is being asked: to finish at the finish, or before it. */
export type FinishQuestion = 'finish' | 'early'

interface StageEndOptions extends Pick<StageFinish, 'remoteTrack'> {
  /** How the page makes way for the one that sums the stage up. */
  leadOn: 'push' | 'replace'
}

function reloadStages(): void {
  const { selectedEventId, loadStageTasks } = useWorkbenchStore.getState()
  const accessToken = currentAccessToken()
  if (selectedEventId && accessToken) void loadStageTasks(accessToken, selectedEventId)
}

/** Ends the stage that is driven, ten seconds after it was asked for, or sends what is left of one that has ended. */
export function useStageEnd({ leadOn, remoteTrack }: StageEndOptions) {
  const [question, setQuestion] = useState<FinishQuestion | null>(null)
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
      reloadStages()
    }
  }

  /** A phone that was only taken along would end a drive of its own, and its result take the place of the true one. */
  function ask(asked: FinishQuestion): void {
    if (!isEndedElsewhere()) {
      setQuestion(asked)
      return
    }
    const leaveOut = () => {
      void takeBackRun()
        .catch(() => {})
        .then(reloadStages)
      openStages()
    }
    appAlert(ENDED_ELSEWHERE, '这台也算一次的话，成绩以这台为准。不算的话停止记录，数据照样补传。', [
      { text: '这台不算', onPress: leaveOut },
      { text: '这台也算一次', onPress: () => setQuestion(asked) },
      { text: '取消', style: 'cancel' },
    ])
  }

  const run = useExecutionStore((state) => state.execution.context?.trackId ?? null)
  const deferred = useDeferredFinish(confirmFinish, { ends: stageEnds, run })
  return {
    isEnding,
    confirmFinish,
    ...deferred,
    ask,
    /** For the dialogs that ask once more. */
    questions: {
      question,
      onCancel: () => setQuestion(null),
      onConfirm(note: FinishNote | null) {
        setQuestion(null)
        deferred.schedule(note)
      },
    },
  }
}
