import { useIngestionStore } from '@/capture/ingestionStore'
import { isDriveRecorded, versionAwaitingStart } from '@/capture/recordedDrive'
import { readStoredData } from '@/capture/track/storage/restore'
import { apartFromTrackId, continuedTrackId } from '@/capture/track/trackContext'
import { stageTaskOf } from '@/events/workbench/workbenchState'
import { useWorkbenchStore } from '@/events/workbenchStore'
import { awaitsStart, isExecutionActive } from '@/execution/executionState'
import { useExecutionStore } from '@/execution/executionStore'
import { noteFinishedRun } from '@/execution/finish/finishStage'
import { isFinishedSince } from '@/execution/handover/otherRun'
import { isSameBinding } from '@/execution/run/runActions'
import { currentAccessToken, signedInUserId } from '@/session/signedInUser'

/** The selected stage with its roadbook, by which a run is bound; null while something of it is missing. */
export function selectedStage() {
  const { selectedEventId: eventId, selectedStageId: stageId, stageRoadbookCache } = useWorkbenchStore.getState()
  const userId = signedInUserId()
  const roadbook = stageId ? stageRoadbookCache[stageId] : undefined
  if (!userId || !eventId || !stageId || !roadbook) return null
  const { id: roadbookVersionId, checksum: roadbookChecksum } = roadbook.currentVersion
  return { run: { userId, eventId, stageId, roadbookVersionId, roadbookChecksum }, roadbook }
}

export type StageRun = NonNullable<ReturnType<typeof selectedStage>>['run']

/** Makes the selected stage the next run, on the track that is recorded now. An active run stays as it is. */
export function bindSelectedStage(): void {
  const stage = selectedStage()
  if (!stage) return
  noteFinishedRun()
  const { execution, beginStage, dispatch } = useExecutionStore.getState()
  const { trackId } = useIngestionStore.getState()
  const { status, context } = execution
  const isBound = status !== 'completed' && context?.trackId === trackId && isSameBinding(context, stage.run)
  if (!isBound) beginStage({ ...stage.run, trackId })
  dispatch({ type: 'roadbook_downloaded' })
}

/**
 * The stage gets a track of its own: the server counts a track for the stage and the roadbook version that it was
 * created for, and refuses the waypoints of another. What was recorded before belongs to the way there.
 */
export function beginOwnTrack(roadbookVersionId: string): void {
  const capture = useIngestionStore.getState()
  const { status } = useExecutionStore.getState().execution
  const version = versionAwaitingStart()
  // When the battery dies the phone may forget that the server has the track, but not the check that began it.
  const isUsed = capture.remoteTrackReady || capture.pointsReceived > 0 || version !== null
  // An earlier version of the app hasn't stored for which start a run waits that was taken over.
  const isAnswered = continuedTrackId() !== null || apartFromTrackId() !== null
  const isOfStart = version === null ? isAnswered : version === roadbookVersionId
  // The stage is driven once more: its last end must not look like this drive's.
  const { selectedEventId, selectedStageId } = useWorkbenchStore.getState()
  const task = stageTaskOf(useWorkbenchStore.getState(), selectedEventId, selectedStageId)
  const isOlder = task !== null && isFinishedSince(task, capture.trackId)
  // The stage has ended elsewhere since this phone's check: whoever checks it again wants to drive it once more.
  const isOutdated = isOlder && task.myProgress.rerunFrom !== null && awaitsStart(status) && !capture.remoteTrackReady
  if (isOutdated || ((isUsed || isOlder) && status === 'downloaded' && !isOfStart)) capture.startNewTrack()
}

/** Begins the track on which the stage is going to be driven. Resolves to whether the server has it. */
export function startTrack({ eventId, stageId, roadbookVersionId }: StageRun, accessToken: string): Promise<boolean> {
  const task = stageTaskOf(useWorkbenchStore.getState(), eventId, stageId)
  const title = task?.stage.stageName ?? null
  return useIngestionStore.getState().startJourney({ accessToken, title, awaitsStartOf: roadbookVersionId })
}

/**
 * Sees to it that the GPS is on between the check and the start, since it finds the start line. It may have ended with the
 * app, or with its track when the driver has looked at another stage.
 */
export async function collectUntilStart(): Promise<void> {
  // What was recorded before the app was closed comes back first.
  await readStoredData()
  const stage = selectedStage()
  const accessToken = currentAccessToken()
  const { status, context } = useExecutionStore.getState().execution
  const isChecked = awaitsStart(status) && context?.stageId === stage?.run.stageId
  if (!stage || !accessToken || !isChecked || isDriveRecorded()) return
  if (versionAwaitingStart() !== null) await useIngestionStore.getState().resumeCollecting()
  else await startTrack(stage.run, accessToken)
}

/** The clock starts for the driver. The GPS may have ended with the app since the check. */
export function startRun(): void {
  const { execution, dispatch } = useExecutionStore.getState()
  if (!isExecutionActive(execution.status)) {
    bindSelectedStage()
    dispatch({ type: 'started' })
    const { status, context } = useExecutionStore.getState().execution
    if (status === 'running' && context) useWorkbenchStore.getState().noteDrive(context, 'started')
  }
  void useIngestionStore.getState().resumeCollecting()
}
