import { monotonicNow } from '@/platform/monotonicClock'
import { ingestionRuntime as runtime } from '../track/ingestionRuntime'
import { persistPendingJourneys } from '../track/storage/persistence'
import { liveTrackAsJourney } from '../track/trackReset'
import type { NormalizedPoint } from '../trackPoint'
import { findParked, setParked } from './parkedList'
import {
  ARCHIVED_REJECTION_MESSAGE,
  orderedPendingJourneys,
  type PendingJourney,
  type PendingJourneyQueueState,
  updatePendingJourney,
} from './pendingJourney'

// How the parked journeys change while they are being sent.

/** What was sent may be sent again, so while a day's points go out the file need not follow each batch. */
const FILE_FOLLOWS_MS = 15_000
let followedAt = Number.NEGATIVE_INFINITY

export function changePendingJourneys(queue: PendingJourneyQueueState, { mayWait = false } = {}): void {
  setParked(queue)
  if (mayWait && monotonicNow() - followedAt < FILE_FOLLOWS_MS) return
  followedAt = monotonicNow()
  void persistPendingJourneys()
}

/** Changes nothing when the journey is gone, for example into the vault with a change of user. */
export const changeParked = (trackId: string, changes: Partial<PendingJourney>): void =>
  changePendingJourneys(updatePendingJourney(runtime.pendingJourneys, trackId, changes))

/** Lets go of points that the server has, or that it refused for good and the vault has. */
export function dropParkedPoints(
  trackId: string,
  batch: readonly NormalizedPoint[],
  { uploaded = true, lastError = null as string | null } = {},
): void {
  const journey = findParked(trackId)
  if (!journey) return
  const done = new Set(batch.map((point) => point.sequence_no))
  const points = journey.points.filter((point) => !done.has(point.sequence_no))
  const count = uploaded ? journey.points.length - points.length : 0
  const changes = { points, pointsUploaded: journey.pointsUploaded + count, lastError }
  // The file may wait: after the last batch comes the end of the journey, which is saved.
  changePendingJourneys(updatePendingJourney(runtime.pendingJourneys, trackId, changes), { mayWait: uploaded })
}

/** The journey stays on the phone and is not sent again. */
export const markArchivedRejection = (trackId: string): void =>
  changeParked(trackId, { rejectedArchived: true, lastError: ARCHIVED_REJECTION_MESSAGE })

/** Everything that still has to reach the server: the parked journeys, oldest first, then the live track. */
export function collectUnsentJourneys(): PendingJourney[] {
  const parked = orderedPendingJourneys(runtime.pendingJourneys)
  const live = runtime.track.queue.length > 0 ? liveTrackAsJourney({ finished: false }) : null
  return live ? [...parked, live] : parked
}
