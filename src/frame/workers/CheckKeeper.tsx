import { useEffect } from 'react'
import { useIngestionStore } from '@/capture/ingestionStore'
import { isDriveRecorded, isTryOut } from '@/capture/recordedDrive'
import { whyCalledOff } from '@/events/mayStart'
import { myEventsOf, stageTasksOf } from '@/events/workbench/lists'
import { stagePlanOf } from '@/events/workbench/stagePlan'
import { useWorkbenchStore } from '@/events/workbenchStore'
import { useExecutionStore } from '@/execution/executionStore'
import { watch } from '@/server/answers'
import { useAuthStore } from '@/session/authStore'
import { currentAccessToken, signedInUserId } from '@/session/signedInUser'

/** The stage for whose start the phone records since its check. */
function checkedRun() {
  const { context } = useExecutionStore.getState().execution
  const isOwn = context?.trackId === useIngestionStore.getState().trackId && context.userId === signedInUserId()
  return isOwn && isDriveRecorded() && isTryOut() ? context : null
}

/**
 * From its check on the phone records for a stage, whichever page is open. When the stage is called off before its start,
 * the way home is no part of it: the recording stops. The check stays, and the start page records again should the stage
 * come back. Gives the function that ends this.
 */
export function keepCheck(): () => void {
  let asked = ''
  let questions: (() => void)[] = []

  function askFor(eventId: string | undefined): void {
    const accessToken = currentAccessToken()
    const wanted = eventId && accessToken ? `${eventId} ${accessToken}` : ''
    if (wanted === asked) return
    asked = wanted
    for (const stop of questions) stop()
    questions =
      eventId && accessToken
        ? [watch(stageTasksOf(accessToken, eventId), () => {}), watch(myEventsOf(accessToken), () => {})]
        : []
  }

  function look(): void {
    const run = checkedRun()
    const workbench = useWorkbenchStore.getState()
    askFor(workbench.mayEventsCome ? run?.eventId : undefined)
    const plan = stagePlanOf(workbench, run?.eventId, run?.stageId)
    const { stop } = useIngestionStore.getState()
    if (run && whyCalledOff(plan)?.isCancelled) stop().catch(() => {})
  }

  look()
  const stores = [useIngestionStore, useExecutionStore, useWorkbenchStore, useAuthStore]
  const subscriptions = stores.map((store) => store.subscribe(look))
  return () => {
    for (const stop of [...questions, ...subscriptions]) stop()
  }
}

export function CheckKeeper() {
  useEffect(keepCheck, [])
  return null
}
