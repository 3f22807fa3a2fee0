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

/** Sends what waits, of the live track and of the parked ones. For buttons: says when there is nothing. */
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

/** The one store of the race track: every point of a drive passes through it. */
export const useIngestionStore = withActions(captureState, actions)
