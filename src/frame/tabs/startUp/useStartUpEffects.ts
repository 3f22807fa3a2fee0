import { useExecutionResume } from '@/execution/run/useExecutionResume'
import { useCaptureRestore } from './useCaptureRestore'
import { useDeletionCheck } from './useDeletionCheck'
import { useReturn } from './useReturn'
import { useTrackContext } from './useTrackContext'
import { useUserData } from './useUserData'

/** What the signed-in user's data needs when the frame mounts, in this order, and again when its triggers change. */
export function useStartUpEffects(): void {
  useDeletionCheck()
  const restoredUserId = useCaptureRestore()
  useExecutionResume(restoredUserId)
  useUserData()
  useReturn()
  useTrackContext(restoredUserId)
}
