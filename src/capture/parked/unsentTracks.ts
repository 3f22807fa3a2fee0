import { now } from '@/platform/clock'
import { captureState } from '../track/captureState'
import { ingestionRuntime as runtime } from '../track/ingestionRuntime'
import { trackBinding } from '../track/trackBinding'
import type { PendingJourney } from './pendingJourney'

const parkedTrack = (journey: PendingJourney) => ({
  trackId: journey.trackId,
  title: journey.title,
  eventId: journey.eventId,
  stageId: journey.stageId,
  points: journey.points.length,
  /** The track was ended, and the server has yet to hear of it. */
  owesFinish: journey.finished,
  /** The server takes no more for its event: it stays on the phone. */
  isRefused: journey.rejectedArchived === true,
  lastError: journey.lastError,
  startedAt: journey.parkedAt || null,
})

/** What the server lacks of a track, without the points themselves: there may be tens of thousands. */
export type UnsentTrack = ReturnType<typeof parkedTrack>

/** The parked tracks, oldest first, then the live one if it has points to send. */
export function listUnsentTracks(): UnsentTrack[] {
  const parked = runtime.pendingJourneys.journeys.map(parkedTrack)
  parked.sort((a, b) => (a.startedAt ?? 0) - (b.startedAt ?? 0))
  const points = runtime.track.queue.length
  if (points === 0) return parked
  const { trackId, currentTrackTitle, lastError } = captureState.getState()
  const { eventId, stageId } = trackBinding()
  const startedAt = runtime.track.queue[0]?.device_time ?? now()
  const live = { trackId, title: currentTrackTitle, eventId, stageId, points, lastError, startedAt }
  return [...parked, { ...live, owesFinish: false, isRefused: false }]
}

/** With their points, for an export: what the server will not take because the event is closed. */
export const collectRefusedJourneys = (): PendingJourney[] =>
  runtime.pendingJourneys.journeys.filter((journey) => journey.rejectedArchived)
