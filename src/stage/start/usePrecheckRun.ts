import { useEffect, useRef, useState } from 'react'
import { useIngestionStore } from '@/capture/ingestionStore'
import { satelliteNow } from '@/capture/sources/satelliteClock'
import { ageOfLastPoint } from '@/capture/track/pointIntake'
import { continuedTrackId, holdServerTrack } from '@/capture/track/trackContext'
import { requestLocationWithRationale } from '@/consent/permissions/permissions'
import { isExecutionActive } from '@/execution/executionState'
import { useExecutionStore } from '@/execution/executionStore'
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
import { fetchHandoverCandidate, type HandoverCandidate } from './handover'
import { beginOwnTrack, bindSelectedStage, selectedStage } from './stageRun'

const FIRST_FIX_WAIT_MS = 12_000
const LOOK_EVERY_MS = 400

const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms))

/** The last point of the track, while it is fresh. */
function freshFix() {
  const ageMs = ageOfLastPoint()
  const { lastPoint } = useIngestionStore.getState()
  return lastPoint && ageMs !== null && ageMs < FRESH_FIX_MS ? { ...lastPoint, at: satelliteNow() - ageMs } : null
}

async function waitForFirstFix(isWanted: () => boolean): Promise<void> {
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

export interface PrecheckRun {
  state: 'idle' | 'running' | 'locating' | 'done' | 'error'
  report: PrecheckReport | null
  result: PrecheckResult | null
  error: string | null
  /** Waits for the driver's answer. */
  candidate: HandoverCandidate | null
}

const INITIAL: PrecheckRun = {
  state: 'idle',
  report: null,
  result: null,
  error: null,
  candidate: null,
}

/** The check before a start. It lives as long as the page; its verdict goes to the run and stays. */
export function usePrecheckRun(title: string | null) {
  const [run, setRun] = useState(INITIAL)
  /** Whether the driver's run goes on elsewhere: unknown, being decided by the driver, or settled. */
  const handover = useRef<'unknown' | 'offered' | 'settled'>('unknown')
  /** Kept with the track, so it outlasts this page. */
  const acceptedTrackId = useIngestionStore(() => continuedTrackId())
  const isBusy = useRef(false)
  const isMounted = useRef(true)
  useEffect(() => {
    isMounted.current = true
    return () => {
      isMounted.current = false
    }
  }, [])
  const show = (changes: Partial<PrecheckRun>) => setRun((before) => ({ ...before, ...changes }))

  /**
   * Looks for the driver's unfinished run on another phone, which a server track of this one would tear in two. Resolves
   * to whether there is nothing to wait for; a question without an answer is asked again.
   */
  async function settleHandover(): Promise<boolean> {
    const isStarted = isExecutionActive(useExecutionStore.getState().execution.status)
    const stage = selectedStage()
    const accessToken = currentAccessToken()
    if (!isMounted.current || isStarted || !stage || !accessToken) return true
    if (handover.current !== 'unknown') return handover.current === 'settled'
    const { eventId, stageId } = stage.run
    const { deviceId } = useIngestionStore.getState()
    const candidate = await fetchHandoverCandidate({ accessToken, eventId, stageId, deviceId }).catch(() => undefined)
    if (candidate === undefined) return false
    handover.current = candidate ? 'offered' : 'settled'
    if (candidate) show({ state: 'idle', candidate })
    return candidate === null
  }

  async function check(accessToken: string): Promise<void> {
    const stage = selectedStage()
    if (!stage) return show({ state: 'idle' })
    const { stageId } = stage.run
    const isOffered = () => handover.current === 'offered'
    const isWanted = () =>
      isMounted.current && signedInUserId() === stage.run.userId && selectedStage()?.run.stageId === stageId

    if (!isExecutionActive(useExecutionStore.getState().execution.status)) {
      useExecutionStore.getState().leaveFinishedRun(stage.run)
      beginOwnTrack(stage.run.roadbookVersionId)
      bindSelectedStage()
      if (!useIngestionStore.getState().remoteTrackReady) {
        holdServerTrack(settleHandover)
        if (!(await settleHandover()) && !isOffered()) await settleHandover()
      }
      if (!isWanted() || isOffered()) return
    }

    const { pointsQueued: pendingPoints, startJourney, sourceMode } = useIngestionStore.getState()
    const hasReceiver = sourceMode === 'nmea_direct'
    // The phone's own source asks when it starts.
    if (hasReceiver) await requestLocationWithRationale()
    const pendingNodePasses = useExecutionStore.getState().nodePassQueue.pending.length
    const hasTrack = await startJourney({ accessToken, title })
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
    const verdict = await verdictOn(report, accessToken, hasTrack)
    if (!isWanted() || isOffered()) return
    const issues = addLocationSourceIssue(namePermissionIssue(verdict.issues, report), source, fix !== null)
    show({ state: 'done', report, result: { ...verdict, issues } })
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
    const { candidate } = run
    if (!candidate) return
    useIngestionStore.getState().setContinuesTrack(candidate.trackId)
    handover.current = 'settled'
    show({ candidate: null })
    void runPrecheck()
  }

  return { ...run, acceptedTrackId, runPrecheck, acceptCandidate }
}
