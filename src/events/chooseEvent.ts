import { doesSelectionEndDrive } from '@/capture/recordedDrive'
import { appAlert } from '@/ui/dialogs/dialogs'
import { useWorkbenchStore } from './workbenchStore'

/** For a tap on an event. A drive is recorded for one event, so another one ends it, which must not just happen. */
export function chooseEvent(eventId: string): void {
  const { selectedEventId, selectEvent } = useWorkbenchStore.getState()
  if (selectedEventId === null || eventId === selectedEventId || !doesSelectionEndDrive()) {
    selectEvent(eventId)
    return
  }
  appAlert('正在记录轨迹', '换到另一场赛事会结束这条轨迹，并停止记录。', [
    { text: '继续记录', style: 'cancel' },
    { text: '结束并切换', style: 'destructive', onPress: () => selectEvent(eventId) },
  ])
}
