import { useIngestionStore } from '@/capture/ingestionStore'
import { stageTracks } from '@/capture/photos/stageTracks'
import type { StageRun } from '@/capture/track/ingestionRuntime'
import { isExecutionActive, shouldKeepCollecting } from '../executionState'
import { type RunState, runState } from './runState'

/** The run that its track belongs to, from the start until the server has everything or the next check begins. */
function owner({ execution }: RunState): StageRun | null {
  const { status, context } = execution
  if (!context || !(isExecutionActive(status) || status === 'sync_failed')) return null
  const { trackId, eventId, stageId, roadbookVersionId } = context
  return { trackId, eventId, stageId, roadbookVersionId, isDriven: shouldKeepCollecting(status) }
}

const isSame = (one: StageRun | null, other: StageRun | null) =>
  one?.trackId === other?.trackId && one?.isDriven === other?.isDriven

/** What is selected or looked at meanwhile doesn't change what is recorded. */
runState.subscribe((now, before) => {
  const isNew = now.isHydrated !== before.isHydrated || now.nodePassQueueUserId !== before.nodePassQueueUserId
  const run = owner(now)
  if (!now.isHydrated || (!isNew && isSame(run, owner(before)))) return
  useIngestionStore.getState().setStageRun(run)
})

/** The photos of a track wait until its waypoints are sent. */
runState.subscribe(({ nodePassQueue: queue }) => {
  stageTracks.waiting = [queue, ...queue.parked].flatMap(({ trackId, pending }) =>
    trackId !== null && pending.length > 0 ? [trackId] : [],
  )
})
