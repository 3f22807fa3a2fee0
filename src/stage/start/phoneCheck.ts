import { useIngestionStore } from '@/capture/ingestionStore'
import { tryOut } from '@/capture/track/journey'
import { ageOfLastPoint } from '@/capture/track/pointIntake'
import { continuedTrackId } from '@/capture/track/trackContext'
import { requestLocationWithRationale } from '@/consent/permissions/permissions'
import { isExecutionActive } from '@/execution/executionState'
import { useExecutionStore } from '@/execution/executionStore'
import { settleOtherRun, useOtherRun } from '@/execution/handover/otherRun'
import { now } from '@/platform/clock'
import { monotonicNow } from '@/platform/monotonicClock'
import { pause } from '@/platform/patience'
import { isNetworkRequestError } from '@/server/apiRequest'
import { signedInUserId } from '@/session/signedInUser'
import {
  addLocationSourceIssue,
  evaluatePrecheckLocally,
  FRESH_FIX_MS,
  namePermissionIssue,
  type PrecheckReport,
  type PrecheckResult,
  shouldRestartLocationSource,
} from '../precheck/precheck'
import { collectPrecheck, reportPrecheck } from '../precheck/precheckApi'
import { beginOwnTrack, bindSelectedStage, type StageRun, selectedStage, startTrack } from './selectedStage'

const FIRST_FIX_WAIT_MS = 12_000
const LOOK_EVERY_MS = 400

/** The last point of the track, while it is fresh. */
function freshFix() {
  const ageMs = ageOfLastPoint()
  const { lastPoint } = useIngestionStore.getState()
  return lastPoint && ageMs !== null && ageMs < FRESH_FIX_MS ? { ...lastPoint, at: now() - ageMs } : null
}

export async function waitForFirstFix(isWanted: () => boolean): Promise<void> {
  const deadline = monotonicNow() + FIRST_FIX_WAIT_MS
  while (!freshFix() && monotonicNow() < deadline && isWanted()) await pause(LOOK_EVERY_MS)
}

/** A source that can't run gets another chance, one that runs the time for its first fix. */
async function readySource(isWanted: () => boolean, onWait: (waits: boolean) => void) {
  const { refreshSourceStatus, restartSource } = useIngestionStore.getState()
  let source = await refreshSourceStatus()
  // A source that wouldn't start was tried a moment ago, and would only ask the driver for the permission again.
  if (source.started && shouldRestartLocationSource(source, freshFix() !== null)) {
    await restartSource()
    source = await refreshSourceStatus()
  }
  if (!freshFix() && source.state !== 'error' && source.state !== 'unsupported') {
    onWait(true)
    await waitForFirstFix(isWanted)
    onWait(false)
  }
  return refreshSourceStatus()
}

async function verdictOn(report: PrecheckReport, accessToken: string, hasTrack: boolean): Promise<PrecheckResult> {
  const own = () => evaluatePrecheckLocally({ ...report, networkReachable: false })
  const { answer } = otherRun()
  // Beside or after another phone's run the server hears of this one later, whatever the network is like.
  if (!hasTrack && (answer === 'apart' || answer === 'finished')) return evaluatePrecheckLocally(report)
  if (!report.networkReachable || !hasTrack) return own()
  const { trackId } = useIngestionStore.getState()
  return reportPrecheck({ accessToken, trackId, report }).catch((error) => {
    if (isNetworkRequestError(error)) return own()
    throw error
  })
}

const otherRun = () => useOtherRun.getState()
const isStarted = () => isExecutionActive(useExecutionStore.getState().execution.status)
/** The driver is asked here whether to go on with another phone's run; a driver on the way is asked in the roadbook. */
export const isOffered = () => otherRun().answer === 'offered' && !isStarted()

export interface PrecheckRun {
  state: 'idle' | 'running' | 'locating' | 'done' | 'error'
  report: PrecheckReport | null
  result: PrecheckResult | null
  /** The track that the result holds for: another track needs another check. */
  trackId: string | null
  error: string | null
}

interface Check {
  accessToken: string
  /** Whether the driver still waits for the check. */
  isOpen: () => boolean
  show: (changes: Partial<PrecheckRun>) => void
}

/** Sees to the track on which the stage will be driven, and asks the server whether the run goes on on another phone. */
async function prepareTrack(run: StageRun): Promise<void> {
  useExecutionStore.getState().leaveFinishedRun(run)
  beginOwnTrack(run.roadbookVersionId)
  bindSelectedStage()
  if (useIngestionStore.getState().remoteTrackReady || continuedTrackId() !== null) return
  await settleOtherRun()
  // The question is asked once more: the driver stands in the start queue, where the network is poor.
  if (otherRun().answer === 'unknown') await settleOtherRun()
}

/** Looks whether the phone is fit for the selected stage, on the track that will be driven. Its verdict goes to the run. */
export async function checkPhone({ accessToken, isOpen, show }: Check): Promise<void> {
  const stage = selectedStage()
  if (!stage) return show({ state: 'idle' })
  const { stageId } = stage.run
  const isWanted = () => isOpen() && signedInUserId() === stage.run.userId && selectedStage()?.run.stageId === stageId

  if (!isStarted()) await prepareTrack(stage.run)
  if (!isWanted() || isOffered()) return

  const { pointsQueued: pendingPoints, sourceMode } = useIngestionStore.getState()
  const hasReceiver = sourceMode === 'nmea_direct'
  // The phone's own source asks when it starts.
  if (hasReceiver) await requestLocationWithRationale()
  if (!isWanted()) return
  const pendingNodePasses = useExecutionStore.getState().nodePassQueue.pending.length
  const { answer: given, candidate: taken } = otherRun()
  const takesOver = given === 'accepted' && taken !== null && !isStarted()
  let hasTrack = false
  if (takesOver) await tryOut()
  else hasTrack = await startTrack(stage.run, accessToken)

  const source = await readySource(isWanted, (waits) => show({ state: waits ? 'locating' : 'running' }))
  if (!isWanted() || isOffered()) return
  const fix = freshFix()
  const report = await collectPrecheck({
    roadbookCached: true,
    pendingPoints,
    pendingNodePasses,
    lastFixAt: fix?.at ?? null,
    lastAccuracyM: fix?.accuracy ?? null,
    hasReceiver,
  })
  if (!isWanted()) return
  // The server track ends the run on the other phone, so this one has to be fit first.
  const own = evaluatePrecheckLocally(report)
  const isUnfit = takesOver && own.result === 'blocked'
  if (takesOver && !isUnfit) {
    // The server may have the track already, and would not hear that it goes on with the other one.
    useIngestionStore.getState().startNewTrack()
    useIngestionStore.getState().setContinuesTrack(taken.trackId)
    bindSelectedStage()
    hasTrack = await startTrack(stage.run, accessToken)
  }
  const verdict = isUnfit ? own : await verdictOn(report, accessToken, hasTrack)
  if (!isWanted() || isOffered()) return
  const issues = addLocationSourceIssue(namePermissionIssue(verdict.issues, report), source, fix !== null)
  show({ state: 'done', report, result: { ...verdict, issues }, trackId: useIngestionStore.getState().trackId })
  bindSelectedStage()
  useExecutionStore
    .getState()
    .dispatch(
      verdict.result === 'blocked'
        ? { type: 'precheck_failed', reason: issues.join('；') }
        : { type: 'precheck_passed' },
    )
}
