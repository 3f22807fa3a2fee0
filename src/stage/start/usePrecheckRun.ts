import { useEffect, useRef, useState } from 'react'
import { useIngestionStore } from '@/capture/ingestionStore'
import { endTryOut } from '@/capture/track/journey'
import { continuedTrackId } from '@/capture/track/trackContext'
import { isExecutionActive } from '@/execution/executionState'
import { useExecutionStore } from '@/execution/executionStore'
import { forgetOtherRun, keepCheck, useOtherRun } from '@/execution/handover/otherRun'
import { beginApart } from '@/execution/handover/takeOver'
import { errorText } from '@/server/apiRequest'
import { currentAccessToken } from '@/session/signedInUser'
import { checkPhone, isOffered, type PrecheckRun } from './phoneCheck'

const INITIAL: PrecheckRun = { state: 'idle', report: null, result: null, trackId: null, error: null }

/** The check before a start. It lives as long as the page; its verdict goes to the run and stays. */
export function usePrecheckRun() {
  const [run, setRun] = useState(INITIAL)
  const { answer, candidate } = useOtherRun()
  const isOnTheWay = useExecutionStore(({ execution }) => isExecutionActive(execution.status))
  /** The other phone's track with which this one goes on. Kept with this phone's track, so it outlasts the page. */
  const acceptedTrackId = useIngestionStore(() => continuedTrackId())
  const isBusy = useRef(false)
  const isMounted = useRef(true)
  useEffect(() => {
    isMounted.current = true
    const letGo = keepCheck()
    // What was found on an earlier visit may have ended since.
    if (isOffered()) forgetOtherRun()
    return () => {
      isMounted.current = false
      letGo()
      void endTryOut()
      if (useOtherRun.getState().answer === 'accepted') forgetOtherRun()
    }
  }, [])
  const show = (changes: Partial<PrecheckRun>) => setRun((before) => ({ ...before, ...changes }))

  async function runPrecheck(): Promise<void> {
    const accessToken = currentAccessToken()
    if (!accessToken || isBusy.current) return
    isBusy.current = true
    show({ state: 'running', error: null })
    await checkPhone({ accessToken, isOpen: () => isMounted.current, show }).catch((error) =>
      show({ state: 'error', error: errorText(error, '赛前检查失败') }),
    )
    isBusy.current = false
  }

  function acceptCandidate(): void {
    useOtherRun.setState({ answer: 'accepted' })
    void runPrecheck()
  }

  function startApart(): void {
    beginApart()
    void runPrecheck()
  }

  const isAsked = answer === 'offered' && !isOnTheWay
  const trackId = useIngestionStore((state) => state.trackId)
  const isOutdated = run.state === 'done' && run.trackId !== trackId
  return {
    ...run,
    state: isAsked || isOutdated ? 'idle' : run.state,
    /** The other phone's run, while the driver has yet to answer. */
    candidate: isAsked ? candidate : null,
    /** The driver goes on with another phone's run here. A question that is still open holds up no start. */
    hasOtherRun: answer === 'accepted' || acceptedTrackId !== null,
    /** The server couldn't be asked yet. */
    isOtherRunUnknown: answer === 'unknown' && acceptedTrackId === null,
    acceptedTrackId,
    runPrecheck,
    acceptCandidate,
    startApart,
  }
}

export type StagePrecheck = ReturnType<typeof usePrecheckRun>
