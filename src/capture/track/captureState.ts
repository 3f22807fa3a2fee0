import { now, onTimeSet } from '@/platform/clock'
import { create } from '@/platform/store'
import { appConfig } from '@/server/appConfig'
import type { LogSummary } from '../logImport/nmeaLog'
import { buildStatus, type SourceMode, type SourceState } from '../sources/gpsSource'
import type { UploadResult } from '../trackApi'
import { createTrackId, EMPTY_INTERVAL_SUMMARY, type NormalizedPoint } from '../trackPoint'
import { GPS_WATCHDOG_OK } from './gpsWatchdog'
import type { Selection } from './ingestionRuntime'

/** What an imported log held. @public */
export type ImportedTrackSummary = LogSummary & { fileName: string }

/** What belongs to one track and begins anew with the next. */
export const freshTrackState = (trackId: string = createTrackId()) => ({
  trackId,
  currentTrackTitle: null as string | null,
  /** The server track exists. */
  remoteTrackReady: false,
  /** Accepted for this track, waiting for the server's word, acknowledged. */
  pointsReceived: 0,
  pointsQueued: 0,
  pointsUploaded: 0,
  lastUploadAt: null as number | null,
  /** Failed batches. */
  uploadFailures: 0,
  lastPoint: null as NormalizedPoint | null,
  recentPoints: [] as NormalizedPoint[],
  /** The time between the recent points. */
  intervalSummary: EMPTY_INTERVAL_SUMMARY,
  lastImportedTrack: null as ImportedTrackSummary | null,
  /** The latest batch with its path, as indented JSON. */
  lastPayloadPreview: null as string | null,
  /** How the latest upload went, or the latest step in the track's life. */
  lastUploadResult: null as UploadResult | null,
  /** Shown as it stands. */
  lastError: null as string | null,
})

export type TrackState = ReturnType<typeof freshTrackState>

const initialState = () => ({
  ...freshTrackState(),
  apiBaseUrl: appConfig.apiBaseUrl,
  ingestPathTemplate: appConfig.ingestPathTemplate as string,
  /** The configured placeholder until the stored data is restored. */
  deviceId: appConfig.deviceId as string,
  activeEventId: null as string | null,
  activeUserId: null as string | null,
  activeStageId: null as string | null,
  activeRoadbookVersionId: null as string | null,
  sourceMode: 'gps_connector_mock' as SourceMode,
  runtimeState: 'idle' as SourceState,
  sourceStatus: buildStatus('gps_connector_mock'),
  uploadEnabled: true,
  /** Parked journeys that are still to be sent, and their points. */
  pendingJourneyCount: 0,
  pendingJourneyPoints: 0,
  /** Those of all parked journeys, also of the ones that the server takes no more. */
  pendingJourneyTrackIds: [] as string[],
  /** The track of which the server has said, with its last batch, that the organiser has ended the run. */
  organizerEndedTrackId: null as string | null,
  /** The same for a run that the server has given to another phone. */
  handedOverTrackId: null as string | null,
  gpsWatchdog: GPS_WATCHDOG_OK,
  /** Why another input was not taken, while all goes on as it was. */
  inputError: null as string | null,
  /** A free recording was cut off by the end of the app: when its last point came. */
  cutOffAt: null as number | null,
  /** The track could not be saved the last time, for want of room as a rule: a kill would take what is new. */
  isUnsaved: false,
  /** Set for a while after a cold start: the time without points before it. */
  resumedGapMs: null as number | null,
})

export type IngestionState = ReturnType<typeof initialState>

/** The ingestion store's observable state. Its actions join it in `ingestionStore.ts`. */
export const captureState = create<IngestionState>()(initialState)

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
