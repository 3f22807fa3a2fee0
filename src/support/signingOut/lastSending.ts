import { useIngestionStore } from '@/capture/ingestionStore'
import { phaseOfLiveTrack } from '@/capture/track/trackBinding'
import { liveTrackAsJourney } from '@/capture/track/trackReset'
import { useExecutionStore } from '@/execution/executionStore'
import { monotonicNow } from '@/platform/monotonicClock'
import { isOnline } from '@/platform/network'
import { atMost } from '@/platform/patience'
import type { SignedInUser } from '@/session/authSession'
import { useAuthStore } from '@/session/authStore'
import { appAlert } from '@/ui/dialogs/dialogs'
import { waitingPasses } from '../dataSync/localSync'
import { sendRecords } from '../dataSync/sendEverything'
import { unsentTracks } from '../dataSync/watchLocalSync'

// The next user of the phone sends nothing of this one's drives, so they go out before the sign-out, if they can.

/** As long as somebody waits who hands the phone on. */
const PATIENCE_MS = 6000
const TRY_AGAIN_AFTER_MS = 1000
/** A dialog that is gone before it is read only frightens. */
const TELL_AFTER_MS = 500

/** Points, waypoints and finishes that the server lacks; null until the phone has read them. */
function countUnsent(userId: string): number | null {
  const { nodePassQueue, nodePassQueueUserId } = useExecutionStore.getState()
  if (useIngestionStore.getState().activeUserId !== userId || nodePassQueueUserId !== userId) return null
  const tracks = unsentTracks(userId).filter(({ isRefused }) => !isRefused)
  const ofTracks = tracks.reduce((sum, { points, owesFinish }) => sum + (points || Number(owesFinish)), 0)
  return ofTracks + waitingPasses(nodePassQueue).length
}

/** Whether a try is worth the wait. */
const canSend = () =>
  isOnline() &&
  useIngestionStore.getState().uploadEnabled &&
  useAuthStore.getState().connectionStatus !== 'reauth_required'

/**
 * A recording that was stopped stays open on the server until the next one begins, which will be somebody else's. One
 * that waits for its start is kept: it may go on with the run of another phone, and its driver come back to it.
 */
const isToBeClosed = (userId: string): boolean =>
  countUnsent(userId) !== null && phaseOfLiveTrack() === 'free' && liveTrackAsJourney({ finished: true }) !== null

const closeTrack = (userId: string): void => {
  if (isToBeClosed(userId)) useIngestionStore.getState().startNewTrack()
}

/** Where nothing can be sent, the end of a stopped recording will be left as well. */
function countLeft(userId: string): number | null {
  const unsent = countUnsent(userId)
  return unsent === 0 && !canSend() && isToBeClosed(userId) ? 1 : unsent
}

/**
 * Sends what waits before somebody leaves. `stopped` is the end of a recording that they give up for it, null without one.
 * Resolves to how much is left, or to null when nobody knows.
 */
export async function sendBeforeLeaving(user: SignedInUser, stopped: Promise<void> | null): Promise<number | null> {
  if (stopped) closeTrack(user.userId)
  await sendPatiently(user, stopped)
  return countLeft(user.userId)
}

/**
 * For who goes, after the question: who stays goes on with the recording that they had stopped. Resolves to how much is
 * left then.
 */
export async function endLastTrack(user: SignedInUser): Promise<number | null> {
  const isAllSent = countUnsent(user.userId) === 0
  closeTrack(user.userId)
  if (isAllSent) await sendPatiently(user, null)
  return countUnsent(user.userId)
}

/** For a few seconds, or until the user has enough of it. */
async function sendPatiently(user: SignedInUser, stopped: Promise<void> | null): Promise<void> {
  if (countUnsent(user.userId) === 0 || !canSend()) return
  let isOver = false
  const sending = async () => {
    await stopped
    const end = monotonicNow() + PATIENCE_MS
    while (!isOver && monotonicNow() < end) {
      await sendRecords(user)
      if (countUnsent(user.userId) === 0) return
      await new Promise((resolve) => setTimeout(resolve, TRY_AGAIN_AFTER_MS))
    }
  }
  let closeDialog = () => {}
  const enough = new Promise<void>((resolve) => {
    const tell = () => {
      closeDialog = appAlert('正在退出登录', '先把没传完的数据传上去，只要几秒。', [
        { text: '不等了', onPress: resolve },
      ])
    }
    const timer = setTimeout(tell, TELL_AFTER_MS)
    closeDialog = () => clearTimeout(timer)
  })
  await atMost(PATIENCE_MS, Promise.race([sending(), enough]))
  isOver = true
  closeDialog()
}
