import { useIngestionStore } from '@/capture/ingestionStore'
import { stageTracks } from '@/capture/photos/stageTracks'
import { isExecutionActive } from '../executionState'
import { type RunState, runState } from './runState'

/** The run that its track belongs to, from the start until the server has everything or the next check begins. */
function owner({ execution }: RunState) {
  const { status, context } = execution
  return isExecutionActive(status) || status === 'sync_failed' ? context : null
}

/** What is selected or looked at meanwhile doesn't change what is recorded. */
runState.subscribe((now, before) => {
  const isNew = now.isHydrated !== before.isHydrated || now.nodePassQueueUserId !== before.nodePassQueueUserId
  const run = owner(now)
  if (!now.isHydrated || (!isNew && run?.trackId === owner(before)?.trackId)) return
  useIngestionStore.getState().setStageRun(
    run && {
      trackId: run.trackId,
      eventId: run.eventId,
      stageId: run.stageId,
      roadbookVersionId: run.roadbookVersionId,
    },
  )
})

/** Photos wait for the run and for its waypoints. */
runState.subscribe(({ execution: { status, context }, nodePassQueue: queue }) => {
  stageTracks.driven = status === 'running' || status === 'finish_armed' ? (context?.trackId ?? null) : null
  stageTracks.waiting = [queue, ...queue.parked].flatMap(({ trackId, pending }) =>
    trackId !== null && pending.length > 0 ? [trackId] : [],
  )
})
