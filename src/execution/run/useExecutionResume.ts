import { router } from 'expo-router'
import { useEffect, useRef } from 'react'
import { useAuthStore } from '@/session/authStore'
import { shouldKeepCollecting } from '../executionState'
import { useExecutionStore } from '../executionStore'
import { resumeRun } from './resumeRun'

/**
 * Takes the run up again once for each sign-in, as soon as that user's track and run are restored: a driver who has
 * signed out on the way, which stops the GPS, drives on with the same run. Only the first time in the life of the tab
 * frame this leads to the roadbook.
 */
export function useExecutionResume(restoredUserId: string | null): void {
  const userId = useAuthStore((state) => state.session?.user.id ?? null)
  const isRestored = useExecutionStore((state) => state.isHydrated && state.nodePassQueueUserId === userId)
  const isReady = userId !== null && restoredUserId === userId && isRestored
  const hasActed = useRef(false)
  useEffect(() => {
    if (!isReady) return
    const isFirst = !hasActed.current
    hasActed.current = true
    if (!isFirst && !shouldKeepCollecting(useExecutionStore.getState().execution.status)) return
    resumeRun().then(
      // A page that was loaded anew stands there already.
      (goesOn) => goesOn && isFirst && router.navigate('/roadbook-mode'),
      () => {},
    )
  }, [isReady])
}
