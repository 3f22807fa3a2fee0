import { isDriveRecorded, stopRecording } from '@/capture/recordedDrive'
import { isJourneyRunning } from '@/explore/liveJourney'
import { isOnline } from '@/platform/network'
import { useAuthStore } from '@/session/authStore'
import { atMost } from '@/session/patience'
import { appAlert } from '@/ui/dialogs/dialogs'

/** For the last points to reach the server under their driver's name; what doesn't stays on the phone. */
const LAST_UPLOAD_MS = 3000

const DRIVE_LOSS = '正在记录的轨迹会停下来。已经记录的部分会保留，没传完的等你重新登录后接着传。'
const OFFLINE_LOSS = '现在没有网络。退出后要等联网才能重新登录，在那之前看不了路书。'

/** Just after the start the session is not confirmed yet, which says nothing about the network. */
function isOffline(): boolean {
  const { connectionStatus, lastError } = useAuthStore.getState()
  return !isOnline() || (connectionStatus === 'offline' && lastError !== null)
}

let leaving: Promise<boolean> | null = null

/**
 * For buttons. Asks first where something would be lost, once however often it is tapped. False when the user stays
 * signed in: by choice, or because the phone kept the session, which the user is told.
 */
export function signOut(): Promise<boolean> {
  leaving ??= leave().finally(() => {
    leaving = null
  })
  return leaving
}

async function leave(): Promise<boolean> {
  const isRecording = isDriveRecorded() || isJourneyRunning()
  const losses = [isRecording && DRIVE_LOSS, isOffline() && OFFLINE_LOSS].filter(Boolean)
  if (losses.length > 0 && !(await isSure(losses.join('\n')))) return false
  if (isDriveRecorded()) await atMost(LAST_UPLOAD_MS, stopRecording())
  try {
    await useAuthStore.getState().logout()
    return true
  } catch {
    appAlert('退出登录没有成功', '手机没能清除登录信息，请再试一次。')
    return false
  }
}

const isSure = (losses: string) =>
  new Promise<boolean>((resolve) =>
    appAlert('现在退出登录？', losses, [
      { text: '取消', style: 'cancel', onPress: () => resolve(false) },
      { text: '仍要退出', style: 'destructive', onPress: () => resolve(true) },
    ]),
  )
