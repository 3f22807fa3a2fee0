import { recordDeviceEvent } from '@/capture/deviceEvents'
import { useIngestionStore } from '@/capture/ingestionStore'
import { now } from '@/platform/clock'
import { currentAccessToken } from '@/session/signedInUser'
import { appAlert } from '@/ui/dialogs/dialogs'
import { shouldKeepCollecting } from '../executionState'
import { useExecutionStore } from '../executionStore'
import { stageEnds } from '../finish/confirmedEnd'
import { finishCurrentStage } from '../finish/finishStage'
import { decideExecutionResume } from './resumeRules'

/** Takes the stage up again that was being driven when the app ended. Resolves to whether it goes on. */
export async function resumeRun(): Promise<boolean> {
  const { execution, restoreRejectedReason } = useExecutionStore.getState()
  const { status, context } = execution
  if (restoreRejectedReason) {
    appAlert('赛段没有恢复', `${restoreRejectedReason}这段时间的轨迹没有记录，请联系组织方。`)
    return false
  }
  const capture = useIngestionStore.getState()
  const accessToken = currentAccessToken()
  if (context && shouldKeepCollecting(status)) {
    capture.recoverTrack(context.trackId)
    const end = await stageEnds.leftOf(context.trackId)
    if (end && accessToken) {
      // The end was confirmed, and cut off before it was carried out: the way to the camp is no part of the stage.
      await finishCurrentStage({ accessToken, note: end.note })
      return false
    }
  }
  const decision = decideExecutionResume({
    status,
    executionTrackId: context?.trackId ?? null,
    ingestionTrackId: useIngestionStore.getState().trackId,
  })
  if (decision === 'track_mismatch') {
    appAlert('采集没有自动恢复', '本机的赛段记录和采集数据对不上。请到赛段页确认，并联系组织方。')
  }
  if (decision !== 'resume') return false

  const lastPointAt = capture.lastPoint?.device_time
  if (!(await capture.resumeCollecting())) return false
  const gapMs = lastPointAt === undefined ? null : Math.max(0, now() - lastPointAt)
  recordDeviceEvent(useIngestionStore.getState().trackId, 'cold_start_resume', { gap_ms: gapMs })
  // Without GPS the roadbook says why nothing is recorded yet, and what helps.
  if (useIngestionStore.getState().sourceStatus.started) useIngestionStore.setState({ resumedGapMs: gapMs })
  return true
}
