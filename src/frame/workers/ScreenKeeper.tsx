import { useEffect } from 'react'
import { shouldKeepCollecting } from '@/execution/executionState'
import { useExecutionStore } from '@/execution/executionStore'
import { useLiveJourney } from '@/explore/liveJourney'
import { keepAwake } from '@/platform/screen/keepAwake'
import { useSignedInUser } from '@/session/signedInUser'

/** No app gets positions behind a dark screen: it stays on while a stage is driven or a trip runs, on every page. */
export function ScreenKeeper() {
  const user = useSignedInUser()
  const isDriven = useExecutionStore(
    ({ execution: { status, context } }) => shouldKeepCollecting(status) && context?.userId === user?.userId,
  )
  const isOnTrip = useLiveJourney(({ live }) => live !== null && !live.isPaused)
  const isUnderWay = isDriven || isOnTrip
  useEffect(() => (isUnderWay ? keepAwake('ranvik-under-way') : undefined), [isUnderWay])
  return null
}
