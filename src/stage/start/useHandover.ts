import { useRef, useState } from 'react'
import { useExecutionStore } from '@/execution/executionStore'
import { fetchServerNodePasses } from '@/execution/passes/nodePassApi'
import { currentAccessToken } from '@/session/signedInUser'
import { appAlert } from '@/ui/dialogs/dialogs'
import { resumePointFromPasses } from './handover'
import { selectedStage } from './stageRun'

/** Takes the other phone's waypoints and distance over; they are on the server already. */
function replay(passedItemIds: string[]): void {
  const { markNodePassed, calibrateTotal } = useExecutionStore.getState()
  const { marks, distanceM } = resumePointFromPasses(selectedStage()?.roadbook.items ?? [], passedItemIds)
  for (const { itemId, index } of marks) markNodePassed(itemId, index)
  if (distanceM > 0) calibrateTotal(distanceM)
}

/** Goes on with a run that another phone has begun. `enter` starts the stage and opens its roadbook, unless the driver has left. */
export function useHandover(otherTrackId: string | null, enter: () => boolean) {
  const [isBusy, setIsBusy] = useState(false)
  const isAsking = useRef(false)

  function goOn(passedItemIds: string[]): void {
    if (enter()) replay(passedItemIds)
  }

  async function enterHandover(): Promise<void> {
    const stage = selectedStage()
    const accessToken = currentAccessToken()
    if (!otherTrackId || !stage || !accessToken || isAsking.current) return
    isAsking.current = true
    setIsBusy(true)
    const passed = await fetchServerNodePasses({
      accessToken,
      trackId: otherTrackId,
      roadbookVersionId: stage.run.roadbookVersionId,
    })
    isAsking.current = false
    setIsBusy(false)
    if (passed) return goOn(passed)
    appAlert(
      '没有取到已过的航点',
      '查不到另一台设备过了哪些航点。可以再试一次；也可以直接进入路书：已上传的过点记录不受影响，只是这台手机上的航点从零开始。',
      [
        { text: '再试一次', onPress: () => void enterHandover() },
        { text: '直接进入路书', onPress: () => goOn([]) },
        { text: '取消', style: 'cancel' },
      ],
    )
  }

  return { isBusy, enterHandover }
}
