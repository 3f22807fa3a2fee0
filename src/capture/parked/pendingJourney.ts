import { now } from '@/platform/clock'
import { isConflict } from '@/server/meaning'
import { isFields, listOf } from '@/server/readers'
import { withDefaults } from '@/server/storedRecords'
import type { SourceMode } from '../sources/gpsSource'
import type { FinishNote } from '../trackApi'
import { isPoint, type NormalizedPoint } from '../trackPoint'

const NO_JOURNEY = {
  trackId: '',
  title: null as string | null,
  eventId: null as string | null,
  stageId: null as string | null,
  roadbookVersionId: null as string | null,
  /** The owner. */
  userId: null as string | null,
  deviceId: '',
  sourceMode: 'gps_connector_mock' as SourceMode,
  /** The server track exists. */
  remoteTrackReady: false,
  /** The track was ended, and the server has yet to hear of it. */
  finished: false,
  /** Not yet acknowledged, in order. */
  points: [] as NormalizedPoint[],
  /** Acknowledged so far, live uploads included. */
  pointsUploaded: 0,
  parkedAt: 0,
  lastError: null as string | null,
}

/** A parked journey: its track is no longer the live one but still owes the server points, its creation or its finish. */
export type PendingJourney = typeof NO_JOURNEY & {
  finishNote?: FinishNote
  /** The track of another phone that this one goes on with. */
  continuesTrackId?: string
  /** The server takes no more data for the track's event. */
  rejectedArchived?: boolean
}

export interface PendingJourneyQueueState {
  journeys: PendingJourney[]
}

export const EMPTY_PENDING_JOURNEY_QUEUE: PendingJourneyQueueState = { journeys: [] }

export const ARCHIVED_REJECTION_MESSAGE = '活动已归档，服务器不再接收。这条轨迹保留在本机。'

const ARCHIVED = '活动已归档'

export const saysArchived = (message: string): boolean => message.includes(ARCHIVED)

export const isArchivedRejection = (status: number, message: string): boolean =>
  isConflict({ status }) && saysArchived(message)

/** Null for a track that has nothing to send and no finish to report. */
export function createPendingJourney(
  track: Omit<PendingJourney, 'parkedAt' | 'finishNote' | 'continuesTrackId'> & {
    finishNote?: FinishNote | null
    continuesTrackId?: string | null
  },
  parkedAt: number = now(),
): PendingJourney | null {
  if (track.points.length === 0 && !(track.finished && track.remoteTrackReady)) return null
  const { finishNote, continuesTrackId, ...rest } = track
  return {
    ...rest,
    ...(finishNote && { finishNote }),
    ...(continuesTrackId && { continuesTrackId }),
    points: track.points.slice(),
    parkedAt,
  }
}

const without = (queue: PendingJourneyQueueState, trackId: string) =>
  queue.journeys.filter((journey) => journey.trackId !== trackId)

export const upsertPendingJourney = (
  queue: PendingJourneyQueueState,
  journey: PendingJourney,
): PendingJourneyQueueState => ({ journeys: [...without(queue, journey.trackId), journey] })

export const removePendingJourney = (queue: PendingJourneyQueueState, trackId: string): PendingJourneyQueueState => ({
  journeys: without(queue, trackId),
})

export const updatePendingJourney = (
  queue: PendingJourneyQueueState,
  trackId: string,
  changes: Partial<PendingJourney>,
): PendingJourneyQueueState => ({
  journeys: queue.journeys.map((journey) => (journey.trackId === trackId ? { ...journey, ...changes } : journey)),
})

export const activePendingJourneys = (queue: PendingJourneyQueueState): PendingJourney[] =>
  queue.journeys.filter((journey) => !journey.rejectedArchived)

export const countPendingPoints = (queue: PendingJourneyQueueState): number =>
  activePendingJourneys(queue).reduce((sum, journey) => sum + journey.points.length, 0)

/** In the order in which they are sent. */
export const orderedPendingJourneys = (queue: PendingJourneyQueueState): PendingJourney[] =>
  activePendingJourneys(queue).sort((a, b) => a.parkedAt - b.parkedAt)

/** As an earlier version of the app may have stored it. */
export const storedJourney = (journey: unknown): PendingJourney => withDefaults(journey, NO_JOURNEY)

const isPendingJourney = (value: unknown) =>
  isFields(value) &&
  typeof value.trackId === 'string' &&
  typeof value.deviceId === 'string' &&
  typeof value.remoteTrackReady === 'boolean' &&
  typeof value.finished === 'boolean' &&
  typeof value.parkedAt === 'number' &&
  Array.isArray(value.points) &&
  value.points.every(isPoint)

export const isPendingJourneyQueueState = (value: unknown): value is PendingJourneyQueueState =>
  isFields(value) && Array.isArray(value.journeys) && listOf(value.journeys).every(isPendingJourney)
