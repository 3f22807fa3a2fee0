import { setUnderWay } from '@/platform/clock'
import { signedInUserId } from '@/session/signedInUser'
import { findParked, leaveBehind, park, setParked } from '../../parked/parkedList'
import { upsertPendingJourney } from '../../parked/pendingJourney'
import {
  loadPendingJourneysSnapshot,
  type PendingJourneysSnapshot,
  werePendingJourneysDamaged,
} from '../../parked/pendingJourneysFile'
import { mergePoints } from '../../trackPoint'
import { UNKNOWN_USER } from '../../vault/offlineVault'
import { activeContext, captureState } from '../captureState'
import { newLiveTrack, ingestionRuntime as runtime } from '../ingestionRuntime'
import { runOfLiveTrack } from '../trackBinding'
import { loadStoredTracks, withNumbersSkipped } from './queueFile'
import { journeyOfRecord, type PersistedOfflineQueueState, restorePersistedOfflineQueueState } from './queueRecord'
import type { LoggedTrack } from './trackLog'

let reading: Promise<void> | null = null

/** Takes in what earlier runs left, once. Gives false while nobody is signed in to whom it could belong. */
export async function readStoredData(): Promise<boolean> {
  if (runtime.filesRead) return true
  runtime.ownerId ??= signedInUserId()
  if (!runtime.ownerId) return false
  reading ??= Promise.all([loadPendingJourneysSnapshot(), loadStoredTracks()]).then(
    ([parked, { wasRecording, live, logged }]) => {
      runtime.filesRead = true
      if (parked) takeInParked(parked)
      if (live) takeInLive(live)
      for (const log of logged) takeInLog(log, { mayGoOn: !live })
      setUnderWay('track', wasRecording || runtime.currentSource !== null)
    },
  )
  await reading
  return true
}

/** Each file is judged by its own owner: either may be missing or damaged. */
function takeInParked({ userId, queue }: PendingJourneysSnapshot): void {
  if (userId !== runtime.ownerId) leaveBehind(userId, queue.journeys)
  else setParked(runtime.pendingJourneys.journeys.reduce(upsertPendingJourney, queue))
}

/**
 * A power cut took the file that had the track. It goes on if none does; where the next file is whole, the log is only
 * left over.
 */
function takeInLog({ record, isClosed, isRenamed }: LoggedTrack, { mayGoOn }: { mayGoOn: boolean }): void {
  const isElsewhere = isRenamed || findParked(record.trackId) !== undefined
  if (isElsewhere || (isClosed && !werePendingJourneysDamaged()))
    runtime.unsaved.logsToClose.push({ trackId: record.trackId })
  else {
    const { queueFile } = runtime.unsaved
    takeInLive(withNumbersSkipped(record), { mayGoOn: mayGoOn && !isClosed })
    // That file is another track's.
    runtime.unsaved.queueFile = queueFile
  }
}

function takeInLive(record: PersistedOfflineQueueState, { mayGoOn = true } = {}): void {
  const journey = journeyOfRecord(record)
  const { logsToClose } = runtime.unsaved
  if (record.activeUserId !== runtime.ownerId) {
    if (journey) leaveBehind(record.activeUserId ?? UNKNOWN_USER, [journey])
    runtime.unsaved.queueFile ??= 'delete'
    logsToClose.push({ trackId: record.trackId })
    return
  }
  const parked = findParked(record.trackId)
  if (mayGoOn && !parked && isLiveTrackUntouched() && fitsContext(record)) {
    goOnWith(record)
    return
  }

  // The app was killed after the track had been parked and before its old file was gone; or another track has
  // begun since the start.
  const points = parked ? mergePoints(parked.points, record.queue) : record.queue
  const whole = parked ? { ...parked, points } : journey
  if (whole) park(whole)
  runtime.unsaved.queueFile ??= 'delete'
  logsToClose.push({ trackId: record.trackId })
}

export function isLiveTrackUntouched(): boolean {
  const { remoteTrackReady, pointsReceived } = captureState.getState()
  return !remoteTrackReady && pointsReceived === 0 && runtime.track.queue.length === 0
}

/** Whether what was chosen since the start allows the stored track to go on. */
function fitsContext(record: PersistedOfflineQueueState): boolean {
  if (record.ownedByRun && runtime.stageRun !== null) return true
  const { activeEventId, activeStageId } = captureState.getState()
  const fits = (stored: string | null, chosen: string | null) => !stored || !chosen || stored === chosen
  return fits(record.activeEventId, activeEventId) && fits(record.activeStageId, activeStageId)
}

function goOnWith(record: PersistedOfflineQueueState): void {
  const { queue, nextSequenceNo, state } = restorePersistedOfflineQueueState(record)
  runtime.track = {
    ...newLiveTrack(),
    queue,
    nextSequenceNo,
    savedSequenceNo: nextSequenceNo,
    restored: true,
    restoredStage: { stageId: record.activeStageId, roadbookVersionId: record.activeRoadbookVersionId },
    continuesTrackId: record.continuesTrackId,
    apartFromTrackId: record.apartFromTrackId,
    awaitsStartOf: record.awaitsStartOf,
    isConfirmed: record.isConfirmed,
  }
  const { activeEventId: eventId, activeStageId: stageId, activeRoadbookVersionId: roadbookVersionId } = record
  if (record.ownedByRun && runtime.stageRun === undefined && eventId && stageId && roadbookVersionId) {
    // Until the run itself is restored, the track has to be kept for it.
    runtime.stageRun = { trackId: record.trackId, eventId, stageId, roadbookVersionId, isDriven: true }
  }
  captureState.setState((current) => ({ ...state, activeEventId: record.activeEventId ?? current.activeEventId }))
  const run = runOfLiveTrack()
  if (run) captureState.setState(activeContext(run))
}
