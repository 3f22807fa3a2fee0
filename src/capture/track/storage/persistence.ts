import { monotonicNow } from '@/platform/monotonicClock'
import { appConfig } from '@/server/appConfig'
import { savePendingJourneys } from '../../parked/pendingJourneysFile'
import { leftBehind, saveLeft } from '../../vault/vaultFile'
import { captureState } from '../captureState'
import { ingestionRuntime as runtime } from '../ingestionRuntime'
import { runOfLiveTrack, trackBinding } from '../trackBinding'
import { clearPersistedOfflineQueueState, saveLiveQueue } from './queueFile'
import { createPersistedOfflineQueueState, type PersistedOfflineQueueState } from './queueRecord'
import { readStoredData } from './restore'
import { closeLog } from './trackLog'

// Three files hold what a kill must not take: the queue file the live track, another one the parked journeys, the
// vault what no longer belongs to this user. Points move from the first to the others, so they are saved the other
// way round: a file lets go of something when the next one has it. A round that fails ends there, and another one
// follows.

let round: Promise<void> = Promise.resolve()
let roundWaits = false
let lastRoundAt = Number.NEGATIVE_INFINITY
/** Asked for without the pause between two rounds. */
let urgent = false
let endPause = () => {}

/** Saves the live track, at most every two seconds. Resolves when everything that was asked for has had its turn. */
export function schedulePersist(): Promise<void> {
  if (!captureState.getState().activeUserId && runtime.track.queue.length === 0) return round
  runtime.unsaved.queueFile = 'write'
  return nextRound()
}

/** The same without waiting for the two seconds to pass. */
export function persistNow(): Promise<void> {
  void schedulePersist()
  return saveUnsaved()
}

/** Saves how far the parked journeys have come. */
export function persistPendingJourneys(): Promise<void> {
  runtime.unsaved.pendingJourneys ??= 'sent'
  return nextRound()
}

/** Deletes the queue file, once nothing in it is needed any more. */
export function clearPersistedQueueState(): Promise<void> {
  runtime.unsaved.queueFile = 'delete'
  return saveUnsaved()
}

/** Saves at once what the files don't have yet. */
export function saveUnsaved(): Promise<void> {
  urgent = true
  endPause()
  return nextRound()
}

function nextRound(): Promise<void> {
  if (roundWaits) return round
  roundWaits = true
  round = round
    .then(pause)
    .then(() => {
      roundWaits = false
      urgent = false
      lastRoundAt = monotonicNow()
      return saveAll()
    })
    .then(() => showUnsaved(false))
    .catch(() => {
      showUnsaved(true)
      // There may be no further change for a long time, and a kill before it.
      void nextRound()
    })
  return round
}

function showUnsaved(isUnsaved: boolean): void {
  if (captureState.getState().isUnsaved !== isUnsaved) captureState.setState({ isUnsaved })
}

function pause(): Promise<void> {
  const interval = appConfig.queuePersistIntervalMs
  const wait = urgent ? 0 : lastRoundAt + interval - monotonicNow()
  return new Promise((resolve) => {
    if (wait <= 0) return resolve()
    const timer = setTimeout(resolve, wait)
    endPause = () => {
      clearTimeout(timer)
      resolve()
    }
  })
}

async function saveAll(): Promise<void> {
  if (!(await readStoredData())) return
  const { unsaved } = runtime
  // Each text is taken without a wait after these checks: what moves on meanwhile is seen by the next check.
  let triedJourneys = false
  for (;;) {
    if (leftBehind.journeys.length > 0) await saveLeft(leftBehind.journeys)
    else if (unsaved.pendingJourneys === 'parked' || (unsaved.pendingJourneys && !triedJourneys)) {
      triedJourneys = true
      await saveJourneys()
    } else break
  }
  for (const log of unsaved.logsToClose.splice(0)) await closeLog(log)
  const { queueFile } = unsaved
  unsaved.queueFile = null
  try {
    if (queueFile === 'delete') await clearPersistedOfflineQueueState()
    if (queueFile === 'write') await saveLiveTrack()
  } catch (error) {
    unsaved.queueFile ??= queueFile
    throw error
  }
}

let savingJourneys: Promise<unknown> = Promise.resolve()

/** Resolves when the file has had its turn with every journey that is parked by now. */
export async function saveParkedJourneys(): Promise<void> {
  if (runtime.unsaved.pendingJourneys === 'parked') await saveUnsaved()
  await savingJourneys
}

async function saveJourneys(): Promise<void> {
  const { unsaved, ownerId, pendingJourneys } = runtime
  const change = unsaved.pendingJourneys
  unsaved.pendingJourneys = null
  try {
    if (!ownerId) return
    const saved = savePendingJourneys(ownerId, pendingJourneys)
    savingJourneys = saved.catch(() => {})
    await saved
  } catch (error) {
    unsaved.pendingJourneys = change === 'parked' ? change : (unsaved.pendingJourneys ?? change)
    // What was sent meanwhile may be sent again; only a journey that the file doesn't have holds up the queue file.
    if (change === 'parked') throw error
  }
}

async function saveLiveTrack(): Promise<void> {
  const { track } = runtime
  const { nextSequenceNo } = track
  track.savedSequenceNo ??= nextSequenceNo
  // A track that is parked while this waits stays in its file until the next round has saved it elsewhere.
  await saveLiveQueue(() => (runtime.track === track ? buildPersistedSnapshot() : null))
  track.savedSequenceNo = nextSequenceNo
}

export function buildPersistedSnapshot(): PersistedOfflineQueueState {
  const state = captureState.getState()
  const { queue, nextSequenceNo, continuesTrackId, apartFromTrackId, awaitsStartOf, isConfirmed } = runtime.track
  const { userId, eventId, stageId, roadbookVersionId } = trackBinding()
  return createPersistedOfflineQueueState({
    trackId: state.trackId,
    currentTrackTitle: state.currentTrackTitle,
    remoteTrackReady: state.remoteTrackReady,
    activeEventId: eventId,
    activeUserId: userId,
    activeStageId: stageId,
    activeRoadbookVersionId: roadbookVersionId,
    isRecording: runtime.currentSource !== null && !runtime.track.isTrial,
    ownedByRun: runOfLiveTrack() !== null,
    continuesTrackId,
    apartFromTrackId,
    awaitsStartOf,
    isConfirmed,
    deviceId: state.deviceId,
    sourceMode: state.sourceMode,
    uploadEnabled: state.uploadEnabled,
    pointsReceived: state.pointsReceived,
    pointsQueued: queue.length,
    pointsUploaded: state.pointsUploaded,
    uploadFailures: state.uploadFailures,
    nextSequenceNo,
    queue,
    lastPoint: state.lastPoint,
    lastImportedTrack: state.lastImportedTrack,
    lastPayloadPreview: state.lastPayloadPreview,
    lastUploadResult: state.lastUploadResult,
    lastError: state.lastError,
  })
}
