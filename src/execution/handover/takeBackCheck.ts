import { useIngestionStore } from '@/capture/ingestionStore'
import { takeBackStart } from '@/capture/track/trackContext'
import type { ExecutionContext } from '../executionState'
import { dispatch, unstart } from '../run/runActions'
import { runState } from '../run/runState'

export const ENDED_ELSEWHERE = '另一台设备已跑完这个赛段'

/**
 * For a stage that another phone drives, or has driven. What was recorded here since the check goes out without the stage,
 * on a track that is left at once: the next check begins another, also after a kill, and finds that phone.
 */
export async function takeBackCheck({ trackId }: ExecutionContext, reason: string): Promise<void> {
  dispatch({ type: 'precheck_failed', reason })
  const { trackId: liveTrackId, stop, startNewTrack } = useIngestionStore.getState()
  if (liveTrackId !== trackId) return
  const stopped = stop()
  startNewTrack()
  await stopped
}

/** For a phone that was only taken along, and has started by itself beside the one that the driver has used. */
export async function takeBackRun(): Promise<void> {
  const { context } = runState.getState().execution
  if (!context) return
  await takeBackStart()
  unstart()
  await takeBackCheck(context, ENDED_ELSEWHERE)
}
