import { photoState } from '@/capture/photos/photoState'
import { doesSelectionEndDrive, isDriveRecorded, resumeStage, stopRecording } from '@/capture/recordedDrive'
import { isJourneyRunning } from '@/explore/liveJourney'
import { isOnline } from '@/platform/network'
import type { SignedInUser } from '@/session/authSession'
import { useAuthStore } from '@/session/authStore'
import { appAlert } from '@/ui/dialogs/dialogs'

const WHO_COMES_FIRST = '你先回来登录，会接着传；别人先登录，就只能由赛会工作人员导出。'
const DRIVE_LOSS = `正在记录的轨迹会停下来。没传完的留在这台手机上：${WHO_COMES_FIRST}`
/** The next user ends the run on this phone, and nothing that is theirs by then may be sent for the driver. */
const STAGE_LOSS =
  '正在跑的赛段轨迹会停下来。你先回来登录，会接着记录、接着传；别人先登录，这一段就接不上，也不能在手机上结束：只能重新开始，或找赛会工作人员处理。'
/** Explore trips wait for their driver, whoever signs in meanwhile. */
const JOURNEY_LOSS = '正在记录的轨迹会停下来。已经记录的部分会保留，没传完的等你重新登录后接着传。'
const OFFLINE_LOSS = '现在没有网络。退出后要等联网才能重新登录，在那之前看不了路书。'

/** `count` is null when nobody knows. */
const unsentLoss = (count: number | null) =>
  `${count === null ? '可能还有数据' : `还有 ${count} 条`}没传完，留在这台手机上。${WHO_COMES_FIRST}`

/** The photos that stay behind: on a borrowed phone nobody finds them again. */
function photoLoss(userId: string): string | false {
  const { userId: owner, records } = photoState.getState()
  const count = owner === userId ? records.filter(({ status }) => status !== 'uploaded').length : 0
  return count > 0 && `${count} 张赛段照片只存在这台手机上。退出后，要在这台手机上重新登录才看得到。`
}

/** Just after the start the session is not confirmed yet, which says nothing about the network. */
function isOffline(): boolean {
  const { connectionStatus, lastError } = useAuthStore.getState()
  return !isOnline() || (connectionStatus === 'offline' && lastError !== null)
}

let leaving: Promise<boolean> | null = null

/**
 * For buttons. Sends what waits first, and asks where something would be lost, once however often it is tapped. False
 * when the user stays signed in: by choice, or because the phone kept the session, which the user is told.
 */
export function signOut(): Promise<boolean> {
  leaving ??= leave(useAuthStore.getState().logout)
    .catch(() => {
      appAlert('退出登录没有成功', '手机没能清除登录信息，请再试一次。')
      return false
    })
    .finally(() => {
      leaving = null
    })
  return leaving
}

/** `change` ends the session. Where that fails the user stays signed in, and the stage goes on. */
export async function leave(change: () => Promise<void>): Promise<boolean> {
  const { session } = useAuthStore.getState()
  if (session && !(await isReadyToLeave({ userId: session.user.id, accessToken: session.accessToken }))) return false
  try {
    await change()
    return true
  } catch (error) {
    resumeStage()
    throw error
  }
}

async function isReadyToLeave(user: SignedInUser): Promise<boolean> {
  const isRecording = isDriveRecorded()
  if (isRecording) {
    const driveLoss = doesSelectionEndDrive() ? DRIVE_LOSS : STAGE_LOSS
    if (!(await isSure([driveLoss, photoLoss(user.userId), isOffline() && OFFLINE_LOSS]))) return false
  }
  // Stopped here, since a browser without network may not get the code that sends the rest.
  const stopped = isRecording ? stopRecording().catch(() => {}) : null
  const sending = await import('./lastSending').catch(() => null)
  const unsent = sending ? await sending.sendBeforeLeaving(user, stopped) : null
  if (isRecording) return true
  const isLeaving = await isSure([
    isJourneyRunning() && JOURNEY_LOSS,
    unsent !== 0 && unsentLoss(unsent),
    photoLoss(user.userId),
    isOffline() && OFFLINE_LOSS,
  ])
  if (!isLeaving) return false
  const left = await sending?.endLastTrack(user)
  // A user who was told of something unsent before isn't asked twice.
  return unsent !== 0 || !left || isSure([unsentLoss(left)])
}

/** Without a loss nobody is asked. */
async function isSure(possible: (string | false)[]): Promise<boolean> {
  const losses = possible.filter((loss) => loss !== false)
  if (losses.length === 0) return true
  return new Promise((resolve) =>
    appAlert('现在退出登录？', losses.join('\n'), [
      { text: '取消', style: 'cancel', onPress: () => resolve(false) },
      { text: '仍要退出', style: 'destructive', onPress: () => resolve(true) },
    ]),
  )
}
