import type { StoreApi, UseBoundStore } from 'zustand'
import { importGpsLogTrack } from './logImport/importGpsLogTrack'
import { collectUnsentJourneys } from './parked/parkedJourneys'
import { drainPendingJourneys } from './parked/parkedPass'
import { captureState, type IngestionState } from './track/captureState'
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

// The actions work on the state from modules of their own, so they join it here, where nothing depends on them.
captureState.setState(actions as Partial<IngestionState>)

/** The one store of the race track: every point of a drive passes through it. */
export const useIngestionStore = captureState as unknown as UseBoundStore<StoreApi<IngestionState & typeof actions>>
