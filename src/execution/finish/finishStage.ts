import { useIngestionStore } from '@/capture/ingestionStore'
import { withOneSilence } from '@/capture/oneSilence'
import { findParked } from '@/capture/parked/parkedList'
import { useWorkbenchStore } from '@/events/workbenchStore'
import { signedInUserId } from '@/session/signedInUser'
import { useExecutionStore } from '../executionStore'
import type { StageFinishSteps } from '../run/completeStage'
import type { FinishNote } from './finishRules'

export interface StageFinish {
  accessToken: string
  /** Where this is given, a missing server track is made first. */
  remoteTrack?: { title: string | null }
  /** What the driver says about an early end. A further try keeps what was said at the first. */
  note?: FinishNote | null
}

/** Remembers a finished run: its end may reach the server hours later, when the next run has taken its place here. */
export function noteFinishedRun(): void {
  const { status, context, isHandedOver } = useExecutionStore.getState().execution
  const isFinished = (status === 'completed' || status === 'sync_failed') && !isHandedOver
  if (isFinished && context?.userId === signedInUserId()) useWorkbenchStore.getState().noteDrive(context, 'finished')
}

/** Ends the stage that is being driven, or sends what is left of one that has ended. Never rejects. */
export async function finishCurrentStage({ accessToken, remoteTrack, note = null }: StageFinish): Promise<void> {
  const { execution, completeStage } = useExecutionStore.getState()
  const trackId = execution.context?.trackId
  const { stop, ensureRemoteTrack, flushQueue, countPointsLeft, endJourney } = useIngestionStore.getState()
  const pointsLeft = () => (trackId ? countPointsLeft(trackId) : 0)

  const steps: StageFinishSteps = {
    accessToken,
    note,
    stopCollecting: () => stop({ trackId }),
    prepareUpload: remoteTrack && (() => ensureRemoteTrack({ accessToken, title: remoteTrack.title, trackId })),
    async flushGpsQueue() {
      if (pointsLeft() > 0) await flushQueue()
      return pointsLeft()
    },
    async finishTrack(id, finishNote) {
      const refusal = await endJourney({ accessToken, note: finishNote, trackId: id })
      if (refusal) throw new Error(refusal)
      const owed = findParked(id)
      if (owed?.points.length === 0) throw new Error(owed.lastError ?? '结束确认待补传')
    },
  }
  await withOneSilence(() => completeStage(steps))
  noteFinishedRun()
}
