import { useIngestionStore } from '@/capture/ingestionStore'
import type { ExecutionContext } from '../executionState'
import { dispatch } from '../run/runActions'

/**
 * For a stage that another phone drives, or has driven. What was recorded here since the check goes out without the stage;
 * the next check begins another track, and finds that phone.
 */
export async function takeBackCheck({ trackId }: ExecutionContext, reason: string): Promise<void> {
  dispatch({ type: 'precheck_failed', reason })
  await useIngestionStore.getState().stop({ trackId })
  const { trackId: liveTrackId, startNewTrack } = useIngestionStore.getState()
  if (liveTrackId === trackId) startNewTrack()
}
