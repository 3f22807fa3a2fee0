import { now, onTimeSet } from '@/platform/clock'
import { create } from '@/platform/store'
import { appConfig } from '@/server/appConfig'
import type { LogSummary } from '../logImport/nmeaLog'
import { buildStatus, type SourceMode, type SourceState, type SourceStatus } from '../sources/gpsSource'
import type { UploadResult } from '../trackApi'
import { createTrackId, EMPTY_INTERVAL_SUMMARY, type IntervalSummary, type NormalizedPoint } from '../trackPoint'
import { GPS_WATCHDOG_OK, type GpsWatchdogState } from './gpsWatchdog'
import type { Selection } from './ingestionRuntime'

/** What an imported log held. @public */
export type ImportedTrackSummary = LogSummary & { fileName: string }

/** What belongs to one track and begins anew with the next. */
export interface TrackState {
  trackId: string
  currentTrackTitle: string | null
  /** The server track exists. */
  remoteTrackReady: boolean
  /** Accepted for this track, waiting for the server's word, acknowledged. */
  pointsReceived: number
  pointsQueued: number
  pointsUploaded: number
  lastUploadAt: number | null
  /** Failed batches. */
  uploadFailures: number
  lastPoint: NormalizedPoint | null
  recentPoints: NormalizedPoint[]
  /** The time between the recent points. */
  intervalSummary: IntervalSummary
  lastImportedTrack: ImportedTrackSummary | null
  /** The latest batch with its path, as indented JSON. */
  lastPayloadPreview: string | null
  /** How the latest upload went, or the latest step in the track's life. */
  lastUploadResult: UploadResult | null
  /** Shown as it stands. */
  lastError: string | null
}

export interface IngestionState extends TrackState {
  apiBaseUrl: string
  ingestPathTemplate: string
  /** The configured placeholder until the stored data is restored. */
  deviceId: string
  activeEventId: string | null
  activeUserId: string | null
  activeStageId: string | null
  activeRoadbookVersionId: string | null
  sourceMode: SourceMode
  runtimeState: SourceState
  sourceStatus: SourceStatus
  uploadEnabled: boolean
  /** Parked journeys that are still to be sent, and their points. */
  pendingJourneyCount: number
  pendingJourneyPoints: number
  /** Those of all parked journeys, also of the ones that the server takes no more. */
  pendingJourneyTrackIds: string[]
  /** The track of which the server has said, with its last batch, that the organiser has ended the run. */
  organizerEndedTrackId: string | null
  /** The same for a run that the server has given to another phone. */
  handedOverTrackId: string | null
  gpsWatchdog: GpsWatchdogState
  /** Why another input was not taken, while all goes on as it was. */
  inputError: string | null
  /** A free recording was cut off by the end of the app: when its last point came. */
  cutOffAt: number | null
  /** The track could not be saved the last time, for want of room as a rule: a kill would take what is new. */
  isUnsaved: boolean
  /** Set for a while after a cold start: the time without points before it. */
  resumedGapMs: number | null
}

export const freshTrackState = (trackId: string = createTrackId()): TrackState => ({
  trackId,
  currentTrackTitle: null,
  remoteTrackReady: false,
  pointsReceived: 0,
  pointsQueued: 0,
  pointsUploaded: 0,
  lastUploadAt: null,
  uploadFailures: 0,
  lastPoint: null,
  recentPoints: [],
  intervalSummary: EMPTY_INTERVAL_SUMMARY,
  lastImportedTrack: null,
  lastPayloadPreview: null,
  lastUploadResult: null,
  lastError: null,
})

/** The ingestion store's observable state. Its actions join it in `ingestionStore.ts`. */
export const captureState = create<IngestionState>()(() => ({
  ...freshTrackState(),
  apiBaseUrl: appConfig.apiBaseUrl,
  ingestPathTemplate: appConfig.ingestPathTemplate,
  deviceId: appConfig.deviceId,
  activeEventId: null,
  activeUserId: null,
  activeStageId: null,
  activeRoadbookVersionId: null,
  sourceMode: 'gps_connector_mock',
  runtimeState: 'idle',
  sourceStatus: buildStatus('gps_connector_mock'),
  uploadEnabled: true,
  pendingJourneyCount: 0,
  pendingJourneyPoints: 0,
  pendingJourneyTrackIds: [],
  organizerEndedTrackId: null,
  handedOverTrackId: null,
  gpsWatchdog: GPS_WATCHDOG_OK,
  inputError: null,
  cutOffAt: null,
  isUnsaved: false,
  resumedGapMs: null,
}))

// How long ago the last upload was stays the same, whatever time it turns out to be.
onTimeSet((ms) =>
  captureState.setState(({ lastUploadAt }) => ({ lastUploadAt: lastUploadAt === null ? null : lastUploadAt + ms })),
)

/** What tracks are recorded for, in the state's names. */
export const activeContext = (context: Selection) => ({
  activeEventId: context.eventId,
  activeStageId: context.stageId,
  activeRoadbookVersionId: context.roadbookVersionId,
})

/** An outcome that no server answered: a local step, a missing network. */
export const localResult = (message: string, { ok = false, status = 0, batchSize = 0 } = {}): UploadResult => ({
  ok,
  status,
  batchSize,
  sentAt: now(),
  message,
})
