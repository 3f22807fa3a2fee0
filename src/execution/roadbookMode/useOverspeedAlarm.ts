import { useEffect } from 'react'
import { overspeedAlert, warningFeedback } from '@/ui/cues'
import { isDriveOver } from '../executionState'
import { useExecutionStore } from '../executionStore'
import type { Readings } from './sampleLoop'
import type { Course } from './useCourse'

const REPEAT_MS = 800

/** Sounds an alarm until the car is slow enough again. */
export function useOverspeedAlarm({ isOver }: Course, { pause }: Readings): void {
  const isDriven = useExecutionStore(({ execution }) => !isDriveOver(execution.status))
  // The last speed says nothing once no fixes come.
  const isTooFast = isOver && isDriven && pause !== 'stale'
  useEffect(() => {
    if (!isTooFast) return
    warningFeedback()
    overspeedAlert()
    const timer = setInterval(overspeedAlert, REPEAT_MS)
    return () => clearInterval(timer)
  }, [isTooFast])
}
