import { useIngestionStore } from '@/capture/ingestionStore'
import type { ExecutionContext } from '../executionState'
import { countPassesLeft } from '../passes/passFlush'
import { runState } from './runState'
import { bindRun, dispatch } from './stageRun'

// A stage that is over while some of it still waits for the network.

/** Ends the run once the server has its points, its waypoints and its finish. */
export function settleFinishedRun(): void {
  const { status, context } = runState.getState().execution
  if (status !== 'sync_failed' || !context) return
  const { activeUserId, trackId, pendingJourneyTrackIds } = useIngestionStore.getState()
  // Before the stored tracks were read nobody knows what is left.
  if (activeUserId !== context.userId) return
  const hasTrack = trackId === context.trackId || pendingJourneyTrackIds.includes(context.trackId)
  if (!hasTrack && countPassesLeft(context.trackId) === 0) dispatch({ type: 'sync_settled' })
}

/**
 * To be called first thing in a check before the start. A finished run that still has data to send gives up its place:
 * its track goes on being sent by itself, with what the driver said at its finish, and the next run gets a track of its
 * own. For any other run this does nothing.
 */
export function leaveFinishedRun(next: Omit<ExecutionContext, 'trackId'>): void {
  const { execution, nodePassQueueUserId } = runState.getState()
  const { status, context, finishNote = null } = execution
  if (status !== 'sync_failed' || nodePassQueueUserId !== next.userId) return
  const capture = useIngestionStore.getState()
  if (context) capture.parkTrack({ trackId: context.trackId, note: finishNote })
  bindRun({ ...next, trackId: useIngestionStore.getState().trackId })
  dispatch({ type: 'roadbook_downloaded' })
}
