import { withActions } from '@/platform/storeActions'
import { importGpsLogTrack } from './logImport/importGpsLogTrack'
import { collectUnsentJourneys } from './parked/parkedJourneys'
import { drainPendingJourneys } from './parked/parkedPass'
import { captureState } from './track/captureState'
import { endJourney, startJourney } from './track/journey'
import { drainQueue, toggleUploadEnabled } from './track/queueDrain'
import { countPointsLeft, ensureRemoteTrack } from './track/remoteTrack'
import { parkTrack, recoverTrack } from './track/runTrack'
import {
  prepareRestart,
  refreshSourceStatus,
  restartSource,
  resumeCollecting,
  setAppActive,
  start,
  stop,
} from './track/sourceControl'
import {
  hydrateOfflineQueue,
  setContinuesTrack,
  setSourceMode,
  setStageRun,
  setTrackContext,
  startNewTrack,
} from './track/trackContext'

/** Sends what waits, of the live track and of the parked ones. A button has it say when there is nothing to send. */
async function flushQueue({ saysWhenEmpty = false } = {}): Promise<void> {
  await drainQueue({ notifyIfEmpty: saysWhenEmpty })
  await drainPendingJourneys({ accessToken: null })
}

const actions = {
  // Recording
  start,
  stop,
  restartSource,
  refreshSourceStatus,
  resumeCollecting,
  prepareRestart,
  setAppActive,
  // The life of a track
  ensureRemoteTrack,
  startJourney,
  endJourney,
  startNewTrack,
  setStageRun,
  recoverTrack,
  parkTrack,
  setContinuesTrack,
  setSourceMode,
  setTrackContext,
  hydrateOfflineQueue,
  importGpsLogTrack,
  // Sending
  flushQueue,
  toggleUploadEnabled,
  drainPendingJourneys,
  collectUnsentJourneys,
  countPointsLeft,
}

/**
 * The one store of the live track: every point of a drive passes through it.
 *
 * The way of a GPS fix: a source (`sources/`) reads it from the device; `track/pointIntake.ts` numbers it and puts it into
 * the queue of the live track; `track/queueDrain.ts` sends that in batches, by `trackApi.ts`. `track/storage/` keeps it over
 * a kill, after which `execution/run/resumeRun.ts` goes on with a stage and `recordingDialogs.ts` with a free recording. What
 * a track still owes the server once it isn't the live one any more is sent by `parked/parkedPass.ts`. What the server
 * refuses for good ends in `vault/`.
 */
export const useIngestionStore = withActions(captureState, actions)
