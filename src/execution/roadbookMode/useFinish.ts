/*
 * Ends the stage with the signed-in user's token, holds a busy flag meanwhile and then opens the
 * completion page. A scheduled finish hands its note to the same routine that a retry calls at
 * once without one.
 */
import { useRouter } from 'expo-router'
import { useState } from 'react'
import { currentAccessToken } from '@/session/signedInUser'
import { useExecutionStore } from '../executionStore'
import type { FinishNote } from '../finish/finishRules'
import { finishCurrentStage } from '../finish/finishStage'
import { useDeferredFinish } from '../finish/useDeferredFinish'
import { totalDistanceM } from '../odometer'

/** Ends the stage from this screen, and leads on to what the crew has done. */
export function useFinish(stageName: string | null) {
  const router = useRouter()
  const [isFinishing, setFinishing] = useState(false)

  async function confirmFinish(note: FinishNote | null = null, { navigate = true } = {}): Promise<void> {
    const accessToken = currentAccessToken()
    if (!accessToken) return
    setFinishing(true)
    // Read before the finish, because the status must still tell a retry from a first finish. The
    // distance passed on is also the one from this moment.
    const { odometer, execution } = useExecutionStore.getState()
    const isRetry = execution.status === 'sync_failed'
    try {
      await finishCurrentStage({ accessToken, remoteTrack: { title: stageName }, note })
      const { status } = useExecutionStore.getState().execution
      // A sync_failed status leads on too: the drive is over then and only data is outstanding. A
      // retry stays on its page.
      if (navigate && !isRetry && (status === 'completed' || status === 'sync_failed')) {
        const distanceM = String(Math.round(totalDistanceM(odometer)))
        router.replace({ pathname: '/stage-complete', params: { distanceM } })
      }
    } finally {
      setFinishing(false)
    }
  }

  const { pending, schedule, undo } = useDeferredFinish((note, { unmounted }) => {
    void confirmFinish(note, { navigate: !unmounted })
  })
  return { pending, schedule, undo, isFinishing, retry: () => void confirmFinish() }
}
