import { now } from '@/platform/clock'
import { moveDeviceEvents } from '../deviceEvents'
import { findParked, park } from '../parked/parkedList'
import { movePhotos } from '../photos/photoState'
import type { FinishNote } from '../trackApi'
import { numberAfterGap } from '../trackPoint'
import { captureState, freshTrackState } from './captureState'
import { newLiveTrack, ingestionRuntime as runtime } from './ingestionRuntime'
import { persistNow, saveUnsaved } from './storage/persistence'
import { isLiveTrackUntouched } from './storage/restore'
import { setStageRun } from './trackContext'
import { liveTrackAsJourney, resetTrackState } from './trackReset'

/**
 * For a run that is restored while its track is not: the app was killed before the first save, or the disk has given
 * nothing back. The track goes on under its id, with numbers that the server can't have. Gives whether it is the live one.
 */
export function recoverTrack(trackId: string): boolean {
  if (captureState.getState().trackId === trackId) return true
  if (!isLiveTrackUntouched() || findParked(trackId)) return false
  runtime.track = { ...newLiveTrack(), nextSequenceNo: numberAfterGap(1), restored: true }
  captureState.setState(freshTrackState(trackId))
  setStageRun(runtime.stageRun ?? null)
  return true
}

/** The live track goes on under another id, with what the server lacks of it, and perhaps with another phone's run. */
export function renameTrack(trackId: string, continuesTrackId: string | null): void {
  const { track, stageRun } = runtime
  const { trackId: before, remoteTrackReady, ...state } = captureState.getState()
  const { lastPoint, recentPoints, intervalSummary, currentTrackTitle } = state
  /** The server has copies of its first points. */
  const left = remoteTrackReady && continuesTrackId ? liveTrackAsJourney({ finished: true }) : null
  const { queue, nextSequenceNo, restored } = track
  runtime.track = { ...newLiveTrack(), queue: queue.slice(), nextSequenceNo, restored, continuesTrackId }
  runtime.stageRun = stageRun && { ...stageRun, trackId }
  const counts = { pointsReceived: queue.length, pointsQueued: queue.length }
  const shown = { lastPoint, recentPoints, intervalSummary, currentTrackTitle }
  captureState.setState({ ...freshTrackState(trackId), ...counts, ...shown })
  runtime.unsaved.logsToClose.push({ trackId: before, isRenamed: true })
  // Parked before the new one is saved, it would end the drive with a kill.
  void persistNow().then(() => {
    if (!left) return
    park({ ...left, points: [] })
    void saveUnsaved()
  })
  takeAlong(before, trackId)
}

/** Photos, and what explains a gap, belong to the track that has the points of their time. */
export function takeAlong(from: string, to: string): void {
  void movePhotos(from, to)
  moveDeviceEvents(from, to)
}

/** The time that a track's id was made at. */
export function trackBeganAt(trackId: string): number {
  const time = trackId.replace(/^track-(\d{4})(\d\d)(\d\d)T(\d\d)(\d\d)(\d\d)Z.*/, '$1-$2-$3T$4:$5:$6Z')
  return Date.parse(time) || now()
}

/** For a finish that the server refuses: the parked journeys keep it, with what the driver said. */
export function parkTrack({ trackId, note }: { trackId: string; note: FinishNote | null }): void {
  if (captureState.getState().trackId !== trackId) return
  runtime.track.finishNote = note
  resetTrackState()
}
