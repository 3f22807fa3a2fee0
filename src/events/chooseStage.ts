import { doesSelectionEndDrive } from '@/capture/recordedDrive'
import { appAlert } from '@/ui/dialogs/dialogs'
import { useWorkbenchStore } from './workbenchStore'

/** Selects a stage; resolves to whether the driver stays with that choice when it ends the track that is recorded. */
export async function chooseStage(stageId: string): Promise<boolean> {
  const { selectedStageId, selectStage } = useWorkbenchStore.getState()
  const isChange = selectedStageId !== null && selectedStageId !== stageId
  const agreed = !isChange || !doesSelectionEndDrive() || (await askToEndTrack())
  if (agreed) selectStage(stageId)
  return agreed
}

const askToEndTrack = () =>
  new Promise<boolean>((resolve) => {
    appAlert(
      '正在记录轨迹',
      '换到另一个赛段会结束这条轨迹，并停止记录。',
      [
        { text: '继续记录', style: 'cancel', onPress: () => resolve(false) },
        { text: '结束并切换', style: 'destructive', onPress: () => resolve(true) },
      ],
      { onDismiss: () => resolve(false) },
    )
  })
