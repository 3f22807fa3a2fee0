import { doesSelectionEndDrive, isTryOut } from '@/capture/recordedDrive'
import { askToEndTrack } from '@/capture/recordingDialogs'
import { useWorkbenchStore } from './workbenchStore'

/**
 * For a tap on an event. A drive is recorded for one event, so another one ends it, which must not just happen. `then`
 * follows once the event is chosen.
 */
export function chooseEvent(eventId: string, then: () => void = () => {}): void {
  const { selectedEventId } = useWorkbenchStore.getState()
  const choose = () => {
    useWorkbenchStore.getState().selectEvent(eventId)
    then()
  }
  const isChange = selectedEventId !== null && eventId !== selectedEventId
  if (!isChange || !doesSelectionEndDrive() || isTryOut()) {
    choose()
    return
  }
  askToEndTrack({ effect: '换到另一场赛事会结束这条轨迹，并停止记录。', button: '结束并切换' }, choose)
}
