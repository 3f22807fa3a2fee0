import { doesSelectionEndDrive, isTryOut } from '@/capture/recordedDrive'
import { askToEndTrack } from '@/capture/recordingDialogs'
import { useWorkbenchStore } from './workbenchStore'

/** Selects a stage; resolves to whether the driver stays with that choice when it ends the track that is recorded. */
export async function chooseStage(stageId: string): Promise<boolean> {
  const { selectedStageId, selectStage } = useWorkbenchStore.getState()
  const isChange = selectedStageId !== null && selectedStageId !== stageId
  const agreed = !isChange || !doesSelectionEndDrive() || isTryOut() || (await driverAgrees())
  if (agreed) selectStage(stageId)
  return agreed
}

const driverAgrees = () =>
  new Promise<boolean>((resolve) =>
    askToEndTrack(
      { effect: '换到另一个赛段会结束这条轨迹，并停止记录。', button: '结束并切换' },
      () => resolve(true),
      () => resolve(false),
    ),
  )
