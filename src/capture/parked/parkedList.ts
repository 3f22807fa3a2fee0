import { now } from '@/platform/clock'
import { captureState } from '../track/captureState'
import { ingestionRuntime as runtime } from '../track/ingestionRuntime'
import { leftBehind } from '../vault/vaultFile'
import {
  activePendingJourneys,
  countPendingPoints,
  EMPTY_PENDING_JOURNEY_QUEUE,
  type PendingJourney,
  type PendingJourneyQueueState,
  upsertPendingJourney,
} from './pendingJourney'

// Nothing else changes the list of parked journeys: the store's counters and the file have to follow it.

export const findParked = (trackId: string): PendingJourney | undefined =>
  runtime.pendingJourneys.journeys.find((journey) => journey.trackId === trackId)

export function setParked(queue: PendingJourneyQueueState): void {
  runtime.pendingJourneys = queue
  syncPendingCounters()
}

/** Pages count by the store. The journeys that the server takes no more are only among the track ids. @public */
export function syncPendingCounters(): void {
  const queue = runtime.pendingJourneys
  captureState.setState({
    pendingJourneyCount: activePendingJourneys(queue).length,
    pendingJourneyPoints: countPendingPoints(queue),
    pendingJourneyTrackIds: queue.journeys.map(({ trackId }) => trackId),
  })
}

/** Takes in a journey that only the queue file has so far, or no file at all. */
export function park(journey: PendingJourney): void {
  setParked(upsertPendingJourney(runtime.pendingJourneys, journey))
  runtime.unsaved.pendingJourneys = 'parked'
}

/** Another user's journeys go to the vault; the files follow once they are there. */
export function leaveBehind(userId: string, journeys: PendingJourney[]): void {
  if (journeys.length > 0) leftBehind.journeys.push({ userId, journeys, now: now() })
  runtime.unsaved.pendingJourneys = 'parked'
}

export function leaveAllBehind(userId: string): void {
  leaveBehind(userId, runtime.pendingJourneys.journeys)
  setParked(EMPTY_PENDING_JOURNEY_QUEUE)
}
