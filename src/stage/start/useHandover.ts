import { useRef, useState } from 'react'
import { passesOfOtherRun, replayRun } from '@/execution/handover/takeOver'
import { appAlert } from '@/ui/dialogs/dialogs'

/** Goes on with a run that another phone has begun. `enter` starts the stage and opens its roadbook, unless the driver has left. */
export function useHandover(otherTrackId: string | null, enter: () => boolean) {
  const [isBusy, setIsBusy] = useState(false)
  const isAsking = useRef(false)

  async function enterHandover(): Promise<void> {
    if (!otherTrackId || isAsking.current) return
    const goOn = (passedItemIds: string[]) => {
      if (enter()) replayRun(otherTrackId, passedItemIds)
    }
    isAsking.current = true
    setIsBusy(true)
    const passed = await passesOfOtherRun(otherTrackId)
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
