/*
 * Takes the app through one fixed demo stage on request: it answers whether someone is signed in
 * or driving, ends a run, leads to the sign-in, and prepares and begins the stage. The stores load
 * at their own pace, so the steps wait for them before they trust what they read. The boolean
 * results of the leading steps tell whether the app got where it was sent.
 */
import { router } from 'expo-router'
import { useIngestionStore } from '@/capture/ingestionStore'
import { requirePrivacyConsent, usePrivacyStore } from '@/consent/privacyStore'
import { useWorkbenchStore } from '@/events/workbenchStore'
import { isStageRunActive, useExecutionStore } from '@/execution/executionStore'
import { finishCurrentStage } from '@/execution/finish/finishStage'
import { until } from '@/platform/store'
import { useAuthStore } from '@/session/authStore'
import { currentAccessToken, signedInUserId } from '@/session/signedInUser'
import { bindSelectedStage, selectedStage, startRun, startTrack } from '@/stage/start/selectedStage'
import { signOut } from '@/support/signingOut/signOut'
import { appAlert } from '@/ui/dialogs/dialogs'
import { openTab } from '@/ui/screen/openTab'

// What the desk around the app has it do; `DeskLead` tells of each.

const EVENT_ID = 'event-yadan'
/**
 * Has to be a stage of `EVENT_ID`, since the roadbook is requested with both.
 */
const STAGE_ID = 'stage-yadan-1'

/**
 * The result of the consent call is not used here. The session is read only after hydration,
 * because before that a signed-in user could look signed out.
 */
export async function isSignedIn(): Promise<boolean> {
  requirePrivacyConsent()
  await until(useAuthStore, ({ isHydrated }) => isHydrated)
  return signedInUserId() !== null
}

/** Until the phone has read what it holds of the user. */
async function restored(userId: string | null): Promise<void> {
  // Each store takes over the user by itself, so all three are waited for. With null this waits
  // until they hold nobody.
  await until(useExecutionStore, ({ nodePassQueueUserId }) => nodePassQueueUserId === userId)
  await until(useIngestionStore, ({ activeUserId }) => activeUserId === userId)
  await until(useWorkbenchStore, ({ cacheHydrated, activeUserId }) => cacheHydrated && activeUserId === userId)
}

export async function isDriving(): Promise<boolean> {
  // Consent is looked at first, so a mere question about driving doesn't reach the consent request
  // in `isSignedIn`.
  if (usePrivacyStore.getState().status !== 'agreed' || !(await isSignedIn())) return false
  // A run kept from before the start may be missing from the store until then, and the answer
  // would be a wrong false.
  await restored(signedInUserId())
  return isStageRunActive()
}

export async function endRun(): Promise<void> {
  // The page of the roadbook ends with the run.
  if (router.canDismiss()) router.dismissAll()
  const accessToken = currentAccessToken()
  // Without a token nothing is finished and the run stays as it is.
  if (accessToken) await finishCurrentStage({ accessToken, note: { early: true, reason: '其他' } })
}

export async function leadToSignIn(): Promise<boolean> {
  // Somebody already signed out goes straight to the tab. If `signOut` gives false, the user is
  // still signed in and the tab is not opened.
  if ((await isSignedIn()) && !(await signOut())) return false
  openTab('profile')
  return true
}

/** Selects the demo stage and gets its roadbook. False when there is none, which the user is told. */
async function prepareStage(accessToken: string): Promise<boolean> {
  await restored(signedInUserId())
  const workbench = useWorkbenchStore.getState()
  await Promise.all([
    workbench.loadStageTasks(accessToken, EVENT_ID),
    workbench.downloadStageRoadbook(accessToken, EVENT_ID, STAGE_ID),
  ])
  // Read afresh: `workbench` is a snapshot from before the downloads and its data is out of date,
  // though its actions still work on the store.
  const { stageRoadbookCache, roadbookError } = useWorkbenchStore.getState()
  // Judged by what the cache holds, so a roadbook from an earlier download is enough.
  if (!stageRoadbookCache[STAGE_ID]?.currentVersion) {
    appAlert('路书没有下载', roadbookError ?? undefined)
    return false
  }
  workbench.selectEvent(EVENT_ID)
  workbench.selectStage(STAGE_ID)
  return true
}

export async function leadToStart(): Promise<boolean> {
  const isReady = await prepareStage(currentAccessToken() ?? '')
  if (isReady) router.navigate('/stage-start')
  return isReady
}

export async function beginStage(): Promise<boolean> {
  const accessToken = currentAccessToken()
  if (!accessToken) return false
  // A run already under way is not prepared again; the call then only leads to its page.
  if (!isStageRunActive()) {
    // Gives false when the preparation fails and the stage's run otherwise; no run also ends the
    // attempt.
    const run = (await prepareStage(accessToken)) && selectedStage()?.run
    if (!run) return false
    const { leaveFinishedRun, dispatch } = useExecutionStore.getState()
    // The order matters: the finished run is left and the track context set before the track
    // starts, and the track is awaited before the check is marked as passed and the run begins.
    leaveFinishedRun(run)
    useIngestionStore.getState().setTrackContext(run)
    await startTrack(run, accessToken)
    bindSelectedStage()
    dispatch({ type: 'precheck_passed' })
    startRun()
  }
  // Asked again, because the steps above may not have led to an active run. The page opens only if
  // they did.
  const isRunning = isStageRunActive()
  if (isRunning) router.navigate('/roadbook-mode')
  return isRunning
}
