import { now, setUnderWay } from '@/platform/clock'
import { appAlert } from '@/ui/dialogs/dialogs'
import { useIngestionStore } from './ingestionStore'
import { doesSelectionEndDrive, isDriveRecorded, versionAwaitingStart } from './recordedDrive'
import { runOfLiveTrack } from './track/trackBinding'

// What would end a recording asks first, and what has ended one says so.

const MINUTE_MS = 60_000

/** A stage is one track from its start to its finish: what would end that has to wait. */
export function unlessOnStage(action: () => void, isOnStage = isDriveRecorded() && !doesSelectionEndDrive()): void {
  if (isOnStage) appAlert('赛段进行中', '这条轨迹正在为赛段记录，现在不能停止、新建、导入或更换来源。请先结束赛段。')
  else action()
}

interface Ending {
  /** What becomes of the track. */
  effect: string
  /** The words of the button that ends the track. */
  button: string
}

/** Asks before something ends the track that is recorded. */
export const askToEndTrack = ({ effect, button }: Ending, end: () => void, stay?: () => void): void =>
  void appAlert('正在记录轨迹', effect, [
    { text: '继续记录', style: 'cancel', onPress: stay },
    { text: button, style: 'destructive', onPress: end },
  ])

/** Runs `action`, which begins another track, once the driver agrees to the end of the one that is recorded. */
export function askBeforeNewTrack(ending: Ending, action: () => void): void {
  if (doesSelectionEndDrive()) askToEndTrack(ending, action)
  else unlessOnStage(action)
}

function formatSilence(ms: number): string {
  const minutes = Math.round(ms / MINUTE_MS)
  if (minutes < 1) return '不到 1 分钟'
  return minutes < 60 ? `${minutes} 分钟` : `${Math.floor(minutes / 60)} 小时 ${minutes % 60} 分钟`
}

/** After a start: a free recording that the end of the app has cut off goes on if the driver wants it to. */
export function offerToGoOn(): void {
  const { cutOffAt, resumeCollecting } = useIngestionStore.getState()
  if (isDriveRecorded() || runOfLiveTrack()) return
  const leave = () => {
    useIngestionStore.setState({ cutOffAt: null })
    setUnderWay('track', false)
  }
  // Before a stage the check is simply made again.
  if (cutOffAt === null || versionAwaitingStart() !== null) {
    leave()
    return
  }
  const silence = formatSilence(now() - cutOffAt)
  appAlert('轨迹记录中断了', `App 被关闭，有一段没有记录（${silence}）。之前的轨迹都在，要接着记录吗？`, [
    { text: '不用了', style: 'cancel', onPress: leave },
    { text: '接着记录', onPress: () => void resumeCollecting() },
  ])
}
