import { setUnderWay } from '@/platform/clock'
import { park } from '../parked/parkedList'
import type { PendingJourney } from '../parked/pendingJourney'
import { activeContext, captureState, freshTrackState } from './captureState'
import { newLiveTrack, ingestionRuntime as runtime } from './ingestionRuntime'
import { buildPersistedSnapshot, clearPersistedQueueState } from './storage/persistence'
import { journeyOfRecord } from './storage/queueRecord'
import { phaseOfLiveTrack, runOfLiveTrack } from './trackBinding'

/** The live track as a journey that waits to be sent; null when it owes the server nothing. */
export function liveTrackAsJourney({ finished }: { finished: boolean }): PendingJourney | null {
  const { finishNote } = runtime.track
  const journey = journeyOfRecord(buildPersistedSnapshot())
  return journey && { ...journey, finished, ...(finished && finishNote && { finishNote }) }
}

/**
 * Keeps the live track as finished, for the parked journeys to be sent. A new track has to follow at once. The server
 * takes a stage with a finished track for driven, so one that was left before its start stays open. Where that was to go
 * on with another phone's run, a finish would end the run for good, and the driver may go back to the other phone.
 * @public
 */
export function parkCurrentJourney(): void {
  const journey = liveTrackAsJourney({ finished: phaseOfLiveTrack() !== 'checked' })
  if (journey) park(journey)
}

/**
 * Parks the live track and begins a new one. The context, the source and its mode, and the switch for uploads stay.
 * The queue file goes once the parked journey is saved.
 */
export function resetTrackState(trackId?: string): void {
  runtime.unsaved.logsToClose.push({ trackId: captureState.getState().trackId })
  parkCurrentJourney()
  if (!runtime.currentSource) setUnderWay('track', false)
  const next = runOfLiveTrack() && runtime.selection
  runtime.track = newLiveTrack()
  captureState.setState(freshTrackState(trackId))
  // The run kept its own context for as long as it had the track.
  if (next) captureState.setState(activeContext(next))
  void clearPersistedQueueState()
}
