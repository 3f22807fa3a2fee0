import { captureState } from './captureState'
import { ingestionRuntime } from './ingestionRuntime'

/** The stage of the live track. After a restart the track knows it before the context names one. */
export function trackStage(): { stageId: string | null; roadbookVersionId: string | null } {
  const { activeStageId, activeRoadbookVersionId } = captureState.getState()
  const { restoredStage } = ingestionRuntime.track
  return activeStageId || !restoredStage
    ? { stageId: activeStageId, roadbookVersionId: activeRoadbookVersionId }
    : restoredStage
}
