/*
 * Defines the record in which the live track outlasts the app, and the ways into and out of it. A
 * record is stamped and copied when it is made, and checked field by field when it is read back,
 * since a file may be older or damaged. From there it goes one of two ways: back into a live track
 * with its numbering and observable state, or into a journey that waits to be sent.
 */
import { now } from '@/platform/clock'
import { appConfig } from '@/server/appConfig'
import { isFields, numberOrNull, oneOf, textOrNull } from '@/server/readers'
import { createPendingJourney, type PendingJourney } from '../../parked/pendingJourney'
import { buildStatus, type SourceMode } from '../../sources/gpsSource'
import { calculateIntervalSummary, isPoint } from '../../trackPoint'
import type { IngestionState, TrackState } from '../captureState'
import type { LiveTrack } from '../ingestionRuntime'

/** The live track as the queue file keeps it. */
export interface PersistedOfflineQueueState
  extends Omit<TrackState, 'lastUploadAt' | 'recentPoints' | 'intervalSummary'>,
    Pick<
      LiveTrack,
      'queue' | 'nextSequenceNo' | 'continuesTrackId' | 'apartFromTrackId' | 'awaitsStartOf' | 'isConfirmed'
    > {
  /**
   * The snapshot takes this id and the next three from `trackBinding()`, so they tell what the
   * track belongs to.
   */
  activeEventId: string | null
  activeUserId: string | null
  activeStageId: string | null
  activeRoadbookVersionId: string | null
  /** A source was running, or about to. */
  isRecording: boolean
  /** An active stage run has the track, whatever is selected. */
  ownedByRun: boolean
  /**
   * Goes along when the record becomes a journey, but is left out of the restored state.
   */
  deviceId: string
  sourceMode: SourceMode
  uploadEnabled: boolean
  /** ms of writing. */
  updatedAt: number
}

/** The record of this moment. */
export const createPersistedOfflineQueueState = (
  fields: Omit<PersistedOfflineQueueState, 'updatedAt'>,
): PersistedOfflineQueueState => ({ ...fields, queue: fields.queue.slice(), updatedAt: now() })

/**
 * Looks no further than `isFields`: what `T` says about the inside is the caller's word.
 */
const recordOrNull = <T>(value: unknown): T | null => (isFields(value) ? (value as T) : null)

/** Null for what holds no track. */
export function readQueueRecord(value: unknown): PersistedOfflineQueueState | null {
  // Without a list of points or an id there is nothing to go on with, and the caller sees the same
  // null as for no track.
  if (!isFields(value) || !Array.isArray(value.queue)) return null
  const trackId = textOrNull(value.trackId)
  if (!trackId) return null
  // One broken entry costs only itself. Of 5 entries with one that is no point, 4 stay, and
  // `pointsQueued` is 4 whatever the file says.
  const queue = value.queue.filter(isPoint)
  // Also serves as a sign that the server knows the track: where the file doesn't say, 0 uploaded
  // points with a title give true, and without one false.
  const title = textOrNull(value.currentTrackTitle)
  const uploaded = numberOrNull(value.pointsUploaded) ?? 0
  // A missing field gets the value that claims least: flags are false, counts 0, `updatedAt` 0,
  // which is older than any real time. Uploading is the exception and stays on unless the file
  // says false.
  return {
    trackId,
    currentTrackTitle: title,
    // Files of early versions don't say.
    remoteTrackReady:
      typeof value.remoteTrackReady === 'boolean' ? value.remoteTrackReady : uploaded > 0 || title !== null,
    activeEventId: textOrNull(value.activeEventId),
    activeUserId: textOrNull(value.activeUserId),
    activeStageId: textOrNull(value.activeStageId),
    activeRoadbookVersionId: textOrNull(value.activeRoadbookVersionId),
    isRecording: value.isRecording === true,
    ownedByRun: value.ownedByRun === true,
    continuesTrackId: textOrNull(value.continuesTrackId),
    apartFromTrackId: textOrNull(value.apartFromTrackId),
    awaitsStartOf: textOrNull(value.awaitsStartOf),
    isConfirmed: value.isConfirmed === true,
    deviceId: textOrNull(value.deviceId) ?? appConfig.deviceId,
    sourceMode: oneOf(value.sourceMode, ['gps_connector_mock', 'nmea_direct'], 'gps_connector_mock'),
    uploadEnabled: value.uploadEnabled !== false,
    pointsReceived: numberOrNull(value.pointsReceived) ?? queue.length,
    pointsQueued: queue.length,
    pointsUploaded: uploaded,
    uploadFailures: numberOrNull(value.uploadFailures) ?? 0,
    nextSequenceNo: numberOrNull(value.nextSequenceNo) ?? 1,
    queue,
    lastPoint: recordOrNull(value.lastPoint),
    lastImportedTrack: recordOrNull(value.lastImportedTrack),
    lastPayloadPreview: textOrNull(value.lastPayloadPreview),
    lastUploadResult: recordOrNull(value.lastUploadResult),
    lastError: textOrNull(value.lastError),
    updatedAt: numberOrNull(value.updatedAt) ?? 0,
  }
}

/** What goes on from a stored record: the queue with its numbering, and the observable state. */
export function restorePersistedOfflineQueueState(record: PersistedOfflineQueueState) {
  // Takes out in two steps what the observable state doesn't get; `kept` is the rest and is spread
  // into it below.
  const { queue, nextSequenceNo, activeStageId, activeRoadbookVersionId, deviceId, updatedAt, ...others } = record
  const { isRecording, ownedByRun, continuesTrackId, apartFromTrackId, awaitsStartOf, isConfirmed, ...kept } = others
  const lastQueued = queue.at(-1)
  // The last point may have been sent and be gone from the queue, so the record's own one comes
  // first.
  const lastPoint = record.lastPoint ?? lastQueued ?? null
  // Not in the record, therefore rebuilt from the queue. It is empty when nothing is queued, even
  // if there is a last point.
  const recentPoints = queue.slice(-appConfig.recentPointWindow)
  const idle = buildStatus(record.sourceMode)
  // No source runs after a restore, whatever the record says about recording.
  const runtimeState = queue.length > 0 ? 'stopped' : 'idle'
  // The fields after `kept` replace its values, so they have to follow it. `cutOffAt` is set only
  // for a recording that no run owned; `resumeCollecting` measures the gap from it.
  const state: Partial<IngestionState> = {
    ...kept,
    runtimeState,
    sourceStatus: {
      ...idle,
      state: runtimeState,
      connectionHint: record.lastImportedTrack ? 'gps-log-file' : idle.connectionHint,
      lastError: record.lastError,
      ...(lastPoint && { lastPointTime: lastPoint.device_time }),
    },
    lastPoint,
    cutOffAt: isRecording && !ownedByRun ? (lastPoint?.device_time ?? null) : null,
    recentPoints,
    intervalSummary: calculateIntervalSummary(recentPoints),
  }
  // A number must not be given twice, so the highest of three counts. With 40 stored and 12 queued
  // points, the last numbered 41, the next is max(40, 13, 42) = 42.
  return {
    queue: queue.slice(),
    nextSequenceNo: Math.max(nextSequenceNo, queue.length + 1, (lastQueued?.sequence_no ?? 0) + 1),
    state,
  }
}

/** The track as a journey that waits to be sent; null when it owes the server nothing. */
export const journeyOfRecord = (record: PersistedOfflineQueueState): PendingJourney | null =>
  createPendingJourney({
    trackId: record.trackId,
    title: record.currentTrackTitle,
    eventId: record.activeEventId,
    stageId: record.activeStageId,
    roadbookVersionId: record.activeRoadbookVersionId,
    userId: record.activeUserId,
    deviceId: record.deviceId,
    sourceMode: record.sourceMode,
    remoteTrackReady: record.remoteTrackReady,
    finished: record.awaitsStartOf === null,
    continuesTrackId: record.continuesTrackId,
    points: record.queue,
    pointsUploaded: record.pointsUploaded,
    lastError: record.lastError,
  })
