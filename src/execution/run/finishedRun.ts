import { useIngestionStore } from '@/capture/ingestionStore'
import { findParked } from '@/capture/parked/parkedList'
import { isDriveRecorded } from '@/capture/recordedDrive'
import { growingWaits } from '@/platform/growingWaits'
import type { ExecutionContext } from '../executionState'
import { countPassesLeft } from '../passes/passFlush'
import { refusalOf } from './refusal'
import { bindRun, dispatch } from './runActions'
import { runState } from './runState'

// A stage that is over while some of it still waits for the network.

const waits = growingWaits()

/**
 * A track stays the live one when the server has refused its finish, or the app has ended in the middle of it. It is
 * ended again, longer apart each time; not while it records something else.
 */
export async function repeatFinish(by: { accessToken: string; isTimed: boolean }): Promise<void> {
  const { status, context, finishNote = null } = runState.getState().execution
  const { trackId, endJourney } = useIngestionStore.getState()
  if (status !== 'sync_failed' || context?.trackId !== trackId || isDriveRecorded()) return
  if (by.isTimed && !waits.isOver(trackId)) return
  const refusal = await endJourney({ accessToken: by.accessToken, note: finishNote, trackId })
  if (refusal === null) waits.succeeded(trackId)
  else waits.failed(trackId)
}

/** Whether nothing of the run will be sent any more. */
function isSent({ userId, trackId }: ExecutionContext): boolean {
  const capture = useIngestionStore.getState()
  // Before the stored tracks were read nobody knows what is left.
  if (capture.activeUserId !== userId || capture.trackId === trackId) return false
  const parked = findParked(trackId)
  return (!parked || parked.rejectedArchived === true) && countPassesLeft(trackId) === 0
}

/**
 * Ends the run once the server has its points, its waypoints and its finish, or takes no more of them. What it has
 * refused stays on the phone, and the run goes on saying why.
 */
export async function settleFinishedRun(): Promise<void> {
  const { status, context } = runState.getState().execution
  if (status !== 'sync_failed' || !context || !isSent(context)) return
  const refusal = await refusalOf(context)
  const { execution } = runState.getState()
  if (execution.status === 'sync_failed' && execution.context?.trackId === context.trackId) {
    dispatch({ type: 'sync_settled', refusal })
  }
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
