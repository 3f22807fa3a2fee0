import { useIngestionStore } from '@/capture/ingestionStore'
import { useWorkbenchStore } from '@/events/workbenchStore'
import { isStageRunActive, useExecutionStore } from '@/execution/executionStore'
import { currentAccessToken, signedInUserId } from '@/session/signedInUser'
import { appAlert } from '@/ui/dialogs/dialogs'

const EVENT_ID = 'event-yadan'
const STAGE_ID = 'stage-yadan-1'

/** Starts the demo stage of the local server, or goes back to the run that is under way. Gives whether there is one. */
export async function beginDemoStage(): Promise<boolean> {
  const accessToken = currentAccessToken()
  const userId = signedInUserId()
  const run = useExecutionStore.getState()
  if (!accessToken || !userId) {
    appAlert('请先登录', '演示赛段要用一个演示账号来跑。')
    return false
  }
  if (isStageRunActive()) return true

  const workbench = useWorkbenchStore.getState()
  await Promise.all([
    workbench.loadStageTasks(accessToken, EVENT_ID),
    workbench.downloadStageRoadbook(accessToken, EVENT_ID, STAGE_ID),
  ])
  const { stageRoadbookCache, roadbookError } = useWorkbenchStore.getState()
  const version = stageRoadbookCache[STAGE_ID]?.currentVersion
  if (!version) {
    appAlert('路书没有下载', roadbookError ?? undefined)
    return false
  }
  workbench.selectEvent(EVENT_ID)
  workbench.selectStage(STAGE_ID)

  const stage = { userId, eventId: EVENT_ID, stageId: STAGE_ID, roadbookVersionId: version.id }
  run.leaveFinishedRun({ ...stage, roadbookChecksum: version.checksum })
  const capture = useIngestionStore.getState()
  capture.setTrackContext(stage)
  await capture.startJourney({ accessToken, title: stageRoadbookCache[STAGE_ID]?.stage?.stageName ?? null })
  const { trackId } = useIngestionStore.getState()
  run.beginStage({ ...stage, roadbookChecksum: version.checksum, trackId })
  run.dispatch({ type: 'roadbook_downloaded' })
  run.dispatch({ type: 'precheck_passed' })
  run.dispatch({ type: 'started' })
  return useExecutionStore.getState().execution.status === 'running'
}
