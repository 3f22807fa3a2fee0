import { choosePrimaryTrip } from '@/discover/primaryTrip'
import { useWorkbenchStore } from '@/events/workbenchStore'
import { runState } from '@/execution/run/runState'
import { onAppStateChange } from '@/platform/appState'
import { now } from '@/platform/clock'
import { onNetworkReturn } from '@/platform/network'
import { isLastResultUnseen } from '@/results/resultsHeadline'
import { useResultsSeenStore } from '@/results/resultsSeenStore'
import { currentAccessToken, signedInUserId } from '@/session/signedInUser'

/**
 * Tells whether the user's event has a result that they haven't seen, and keeps the list of results fresh: at the
 * start, on each return to the app, and when the network returns. Gives the function that ends it and forgets all.
 */
export function watchNewResults(userId: string, onChange: (isNew: boolean) => void): () => void {
  const refresh = () => {
    const token = currentAccessToken()
    if (token && signedInUserId() === userId) void useResultsSeenStore.getState().refresh(token, userId)
  }
  const look = () => {
    const { overview, seen } = useResultsSeenStore.getState()
    const { primary } = choosePrimaryTrip(useWorkbenchStore.getState().events, {
      execution: runState.getState().execution,
      userId,
      now: now(),
    })
    onChange(isLastResultUnseen(overview, primary?.eventId ?? null, seen))
  }
  const stops = [
    useResultsSeenStore.subscribe(look),
    useWorkbenchStore.subscribe((state, before) => state.events !== before.events && look()),
    runState.subscribe((state, before) => state.execution !== before.execution && look()),
    onAppStateChange((state) => state === 'active' && refresh()),
    onNetworkReturn(refresh),
  ]
  refresh()
  look()
  return () => {
    for (const stop of stops) stop()
    useResultsSeenStore.getState().reset()
  }
}
