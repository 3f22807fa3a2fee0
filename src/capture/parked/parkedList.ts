import { now } from '@/platform/clock'
import { captureState } from '../track/captureState'
import { ingestionRuntime as runtime } from '../track/ingestionRuntime'
import { leftBehind } from '../vault/vaultFile'
import {
  EMPTY_PENDING_JOURNEY_QUEUE,
  type PendingJourney,
  type PendingJourneyQueueState,
  pendingCounters,
  upsertPendingJourney,
} from './pendingJourney'

// Nothing else changes the list of parked journeys: pages count them by the store, and their file has to follow.

export const findParked = (trackId: string): PendingJourney | undefined =>
  runtime.pendingJourneys.journeys.find((journey) => journey.trackId === trackId)

/** @public */
export const syncPendingCounters = (): void => captureState.setState(pendingCounters(runtime.pendingJourneys))

export function setParked(queue: PendingJourneyQueueState): void {
  runtime.pendingJourneys = queue
  syncPendingCounters()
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
