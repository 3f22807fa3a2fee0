import { doesSelectionEndDrive, isTryOut } from '@/capture/recordedDrive'
import { askToEndTrack } from '@/capture/recordingDialogs'
import { useWorkbenchStore } from './workbenchStore'

/** A drive is recorded for one event and one of its stages: another choice ends it, which must not just happen. */
function askBeforeChange(isChange: boolean, effect: string, choose: () => void, stay?: () => void): void {
  if (!isChange || !doesSelectionEndDrive() || isTryOut()) choose()
  else askToEndTrack({ effect, button: '结束并切换' }, choose, stay)
}

/** For a tap on an event. `then` follows once the event is chosen. */
export function chooseEvent(eventId: string, then: () => void = () => {}): void {
  const { selectedEventId, selectEvent } = useWorkbenchStore.getState()
  const isChange = selectedEventId !== null && eventId !== selectedEventId
  askBeforeChange(isChange, '换到另一场赛事会结束这条轨迹，并停止记录。', () => {
    selectEvent(eventId)
    then()
  })
}

/** Selects a stage. Resolves to false when the driver would rather go on with the track that is recorded. */
export const chooseStage = (stageId: string): Promise<boolean> =>
  new Promise((resolve) => {
    const { selectedStageId, selectStage } = useWorkbenchStore.getState()
    const isChange = selectedStageId !== null && stageId !== selectedStageId
    const choose = () => {
      selectStage(stageId)
      resolve(true)
    }
    askBeforeChange(isChange, '换到另一个赛段会结束这条轨迹，并停止记录。', choose, () => resolve(false))
  })
