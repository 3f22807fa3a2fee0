import { useEffect, useRef, useState } from 'react'
import { useIngestionStore } from '@/capture/ingestionStore'
import { endTryOut, tryOut } from '@/capture/track/journey'
import { ageOfLastPoint } from '@/capture/track/pointIntake'
import { continuedTrackId } from '@/capture/track/trackContext'
import { requestLocationWithRationale } from '@/consent/permissions/permissions'
import { isExecutionActive } from '@/execution/executionState'
import { useExecutionStore } from '@/execution/executionStore'
import { forgetOtherRun, settleOtherRun, useOtherRun } from '@/execution/handover/otherRun'
import { now } from '@/platform/clock'
import { errorText, isNetworkRequestError } from '@/server/apiRequest'
import { currentAccessToken, signedInUserId } from '@/session/signedInUser'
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
import { beginOwnTrack, bindSelectedStage, selectedStage, startTrack } from './stageRun'

const FIRST_FIX_WAIT_MS = 12_000
const LOOK_EVERY_MS = 400

const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms))

/** The last point of the track, while it is fresh. */
function freshFix() {
  const ageMs = ageOfLastPoint()
  const { lastPoint } = useIngestionStore.getState()
  return lastPoint && ageMs !== null && ageMs < FRESH_FIX_MS ? { ...lastPoint, at: now() - ageMs } : null
}

export async function waitForFirstFix(isWanted: () => boolean): Promise<void> {
  const deadline = now() + FIRST_FIX_WAIT_MS
  while (!freshFix() && now() < deadline && isWanted()) await pause(LOOK_EVERY_MS)
}

/** A source that can't run gets another chance, one that runs the time for its first fix. */
async function readySource(isWanted: () => boolean, onWait: (waits: boolean) => void) {
  const { refreshSourceStatus, restartSource } = useIngestionStore.getState()
  let source = await refreshSourceStatus()
  // One that wouldn't start was tried a moment ago, and would only ask the driver for the permission again.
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
  if (!report.networkReachable || !hasTrack) return own()
  const { trackId } = useIngestionStore.getState()
  return reportPrecheck({ accessToken, trackId, report }).catch((error) => {
    if (isNetworkRequestError(error)) return own()
    throw error
  })
}

const otherRun = () => useOtherRun.getState()
const isStarted = () => isExecutionActive(useExecutionStore.getState().execution.status)
/** Who is on the way already is asked in the roadbook. */
const isOffered = () => otherRun().answer === 'offered' && !isStarted()

export interface PrecheckRun {
  state: 'idle' | 'running' | 'locating' | 'done' | 'error'
  report: PrecheckReport | null
  result: PrecheckResult | null
  /** The track that the result holds for: one that is taken over or ended needs another check. */
  trackId: string | null
  error: string | null
}

const INITIAL: PrecheckRun = { state: 'idle', report: null, result: null, trackId: null, error: null }

/** The check before a start. It lives as long as the page; its verdict goes to the run and stays. */
export function usePrecheckRun(title: string | null) {
  const [run, setRun] = useState(INITIAL)
  const { answer, candidate } = useOtherRun()
  const isOnTheWay = useExecutionStore(({ execution }) => isExecutionActive(execution.status))
  /** Kept with the track, so it outlasts this page. */
  const acceptedTrackId = useIngestionStore(() => continuedTrackId())
  const isBusy = useRef(false)
  const isMounted = useRef(true)
  useEffect(() => {
    isMounted.current = true
    // What was found on an earlier visit may have ended since.
    if (isOffered()) forgetOtherRun()
    return () => {
      isMounted.current = false
      void endTryOut()
      if (otherRun().answer === 'accepted') forgetOtherRun()
    }
  }, [])
  const show = (changes: Partial<PrecheckRun>) => setRun((before) => ({ ...before, ...changes }))

  async function check(accessToken: string): Promise<void> {
    const stage = selectedStage()
    if (!stage) return show({ state: 'idle' })
    const { stageId, roadbookVersionId } = stage.run
    const isWanted = () =>
      isMounted.current && signedInUserId() === stage.run.userId && selectedStage()?.run.stageId === stageId

    if (!isStarted()) {
      useExecutionStore.getState().leaveFinishedRun(stage.run)
      beginOwnTrack(roadbookVersionId)
      bindSelectedStage()
      // The question is asked once more: the driver stands in the start queue, where the network is poor.
      const isClear = async () => continuedTrackId() !== null || (await settleOtherRun())
      if (!useIngestionStore.getState().remoteTrackReady && !(await isClear()) && otherRun().answer === 'unknown') {
        await isClear()
      }
      if (!isWanted() || isOffered()) return
    }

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
    else hasTrack = await startTrack(stage.run, { accessToken, title })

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
      useIngestionStore.getState().setContinuesTrack(taken.trackId)
      useOtherRun.setState({ answer: 'settled', candidate: null })
      hasTrack = await startTrack(stage.run, { accessToken, title })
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

  async function runPrecheck(): Promise<void> {
    const accessToken = currentAccessToken()
    if (!accessToken || isBusy.current) return
    isBusy.current = true
    show({ state: 'running', error: null })
    await check(accessToken).catch((error) => show({ state: 'error', error: errorText(error, '赛前检查失败') }))
    isBusy.current = false
  }

  function acceptCandidate(): void {
    useOtherRun.setState({ answer: 'accepted' })
    void runPrecheck()
  }

  const isAsked = answer === 'offered' && !isOnTheWay
  const trackId = useIngestionStore((state) => state.trackId)
  const isOutdated = run.state === 'done' && run.trackId !== trackId
  return {
    ...run,
    state: isAsked || isOutdated ? 'idle' : run.state,
    /** Waits for the driver's answer. */
    candidate: isAsked ? candidate : null,
    /** The driver wants to go on with the other phone's run, and this one isn't known to be fit yet. */
    isTakingOver: answer === 'accepted',
    /** Nobody could be asked yet. */
    isOtherRunUnknown: answer === 'unknown',
    acceptedTrackId,
    runPrecheck,
    acceptCandidate,
  }
}

export type StagePrecheck = ReturnType<typeof usePrecheckRun>
