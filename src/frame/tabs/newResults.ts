/*
 * Watches three stores and reports whether the latest result of the user's primary event is still
 * unseen. Every relevant change leads to the same `look`, which reads all the stores afresh, so it
 * doesn't matter which of them changed first.
 */
import { choosePrimaryTrip } from '@/discover/primaryTrip'
import { useWorkbenchStore } from '@/events/workbenchStore'
import { runState } from '@/execution/run/runState'
import { now } from '@/platform/clock'
import { isLastResultUnseen } from '@/results/resultsHeadline'
import { useResultsSeenStore } from '@/results/resultsSeenStore'

/** Tells whether the user's event has a result that they haven't seen. Gives the function that ends it and forgets all. */
export function watchNewResults(onChange: (isNew: boolean) => void, userId: string): () => void {
  const look = () => {
    const { overview, seen } = useResultsSeenStore.getState()
    const { primary } = choosePrimaryTrip(useWorkbenchStore.getState().events, {
      execution: runState.getState().execution,
      userId,
      now: now(),
    })
    onChange(isLastResultUnseen(overview, primary?.eventId ?? null, seen))
  }
  // The workbench and run stores hold much else, so a look is taken only when the events or the
  // execution have been replaced.
  const stops = [
    useResultsSeenStore.subscribe(look),
    useWorkbenchStore.subscribe((state, before) => state.events !== before.events && look()),
    runState.subscribe((state, before) => state.execution !== before.execution && look()),
  ]
  // Gives the caller a first answer without waiting for a change.
  look()
  return () => {
    // Unsubscribed before the reset, which would otherwise trigger another look and a last call of
    // `onChange`.
    for (const stop of stops) stop()
    useResultsSeenStore.getState().reset()
  }
}
