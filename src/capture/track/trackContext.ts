import { getOrCreateDeviceId } from '@/session/deviceIdentity'
import { currentAccessToken } from '@/session/signedInUser'
import { leaveAllBehind } from '../parked/parkedList'
import { drainPendingJourneys } from '../parked/parkedPass'
import { buildStatus, type SourceMode } from '../sources/gpsSource'
import { shouldResetTrackForContext } from '../trackPoint'
import { activeContext, captureState } from './captureState'
import { ingestionRuntime as runtime, type StageRun } from './ingestionRuntime'
import { drainQueue } from './queueDrain'
import { ensureRemoteTrack } from './remoteTrack'
import { restartSource, start, stop, stopCollecting, stopSource, tryToStart } from './sourceControl'
import { clearPersistedQueueState, persistNow, saveUnsaved, schedulePersist } from './storage/persistence'
import { readStoredData } from './storage/restore'
import { phaseOfLiveTrack, runOfLiveTrack } from './trackBinding'
import { resetTrackState } from './trackReset'

// Whose track is recorded, and for what.

interface TrackContext {
  eventId: string | null
  userId: string | null
  stageId?: string | null
  roadbookVersionId?: string | null
  /** The user's events are still being loaded, and one of them may be selected then: a start waits for it. */
  isOpen?: boolean
}

/** Binds the track to an event and a stage. A change that the track can't follow parks it and begins a new one. */
export function setTrackContext(context: TrackContext): void {
  const { eventId, userId, stageId = null, roadbookVersionId = null, isOpen = false } = context
  if (userId) setOwner(userId)
  const state = captureState.getState()
  runtime.selection = isOpen ? null : { eventId, stageId, roadbookVersionId }
  if (runOfLiveTrack() && userId && (state.activeUserId ?? userId) === userId) {
    // The run keeps its track, whatever is looked at meanwhile.
    captureState.setState({ activeUserId: userId })
    return
  }
  const { restoredStage } = runtime.track
  const needsNewTrack = shouldResetTrackForContext({
    currentUserId: state.activeUserId,
    currentEventId: state.activeEventId,
    // After a restart the stage is unknown to the context for a while, which doesn't end a track.
    currentStageId: state.activeStageId ?? (stageId && (restoredStage?.stageId ?? null)),
    nextUserId: userId,
    nextEventId: eventId,
    nextStageId: stageId,
    hasTrackData:
      Boolean(state.currentTrackTitle) ||
      state.remoteTrackReady ||
      state.pointsReceived > 0 ||
      state.pointsUploaded > 0,
  })
  if (needsNewTrack) leaveTrack()
  captureState.setState({ ...activeContext({ eventId, stageId, roadbookVersionId }), activeUserId: userId })
  if (userId) void schedulePersist()
  else void clearPersistedQueueState()
}

/**
 * Has to be called whenever the active stage run changes, and once after a start even when there is none. The run has its
 * track with event, stage and roadbook version until it ends; then the track follows the selection again.
 */
export function setStageRun(run: StageRun | null): void {
  const hadTrack = runOfLiveTrack() !== null
  runtime.stageRun = run
  const live = runOfLiveTrack()
  if (live) {
    Object.assign(runtime.track, { isTrial: false, awaitsStartOf: null })
    captureState.setState(activeContext(live))
    void schedulePersist()
    return
  }
  const { activeUserId: userId } = captureState.getState()
  if (hadTrack && runtime.selection && userId) setTrackContext({ ...runtime.selection, userId })
}

/**
 * Changes the input. Points of another kind of source are another track; the same one is connected anew. A stage run goes
 * on with its track, where each point says which source it came from, and without a pause for what is still to be sent.
 */
export async function setSourceMode(mode: SourceMode): Promise<void> {
  const { sourceMode, sourceStatus, remoteTrackReady, currentTrackTitle } = captureState.getState()
  const run = runOfLiveTrack()
  // A receiver that is gone may have left a stage without any source.
  const isRecorded = runtime.currentSource !== null || phaseOfLiveTrack() === 'driven'
  if (mode === sourceMode && sourceStatus.connectionHint !== 'gps-log-file') {
    if (isRecorded) await restartSource()
    return
  }
  if (isRecorded) {
    const inputError = mode === sourceMode ? null : await tryToStart(mode)
    captureState.setState({ inputError })
    if (inputError) return
    await (run ? stopCollecting() : stop())
  }
  if (!run) resetTrackState()
  captureState.setState({ sourceMode: mode, runtimeState: 'idle', sourceStatus: buildStatus(mode) })
  if (!isRecorded) return
  await start()
  const accessToken = currentAccessToken()
  // The points of the new track would otherwise stay on the phone until its end.
  if (remoteTrackReady && accessToken && !run)
    await ensureRemoteTrack({ accessToken, title: currentTrackTitle }).catch(() => {})
}

/** Nothing during a stage run, which has one track from its start to its finish. */
export function startNewTrack(): void {
  if (!runOfLiveTrack()) resetTrackState()
}

/** The next server track goes on with this one, which another phone has begun. The driver chooses it once: saved at once. */
export function setContinuesTrack(trackId: string): void {
  runtime.track.continuesTrackId = trackId
  void persistNow()
}

/** The other phone's track that the live one goes on with. It outlasts a kill. */
export const continuedTrackId = (): string | null => runtime.track.continuesTrackId

/** The live track is a run of its own beside that one, which another phone has begun. Chosen once, as above. */
export function setApartFrom(trackId: string): void {
  runtime.track.apartFromTrackId = trackId
  void persistNow()
}

export const apartFromTrackId = (): string | null => runtime.track.apartFromTrackId

/**
 * The stage that is driven on the live track was started for nobody: the track is that of its check again. Resolves when
 * that is saved. A kill that finds the run taken back and not its track would make a drive of it.
 */
export function takeBackStart(): Promise<void> {
  runtime.track.awaitsStartOf = runOfLiveTrack()?.roadbookVersionId ?? null
  return persistNow()
}

function leaveTrack(): void {
  stopSource().catch(() => {})
  resetTrackState()
}

/** Makes the phone this user's. What another one has left unsent goes to the vault, never out under this name. */
function setOwner(userId: string): void {
  const { ownerId } = runtime
  if (ownerId === userId) return
  if (ownerId) leaveTrack()
  runtime.ownerId = userId
  if (!ownerId) return
  Object.assign(runtime, { stageRun: undefined, selection: null })
  leaveAllBehind(ownerId)
  captureState.setState({
    ...activeContext({ eventId: null, stageId: null, roadbookVersionId: null }),
    activeUserId: userId,
    // Somebody who has switched uploads off did so for their own drives.
    uploadEnabled: true,
  })
}

/** Restores what this user has unsent. Resolves then; the sending goes on by itself, however long it takes. */
export async function hydrateOfflineQueue(userId: string): Promise<void> {
  setOwner(userId)
  const [deviceId] = await Promise.all([getOrCreateDeviceId().catch(() => null), readStoredData()])
  if (runtime.ownerId !== userId) return
  captureState.setState((state) => ({ activeUserId: userId, deviceId: deviceId ?? state.deviceId }))
  void saveUnsaved()
  void sendUnsent()
}

async function sendUnsent(): Promise<void> {
  if (captureState.getState().uploadEnabled) await drainQueue()
  await drainPendingJourneys({ accessToken: null })
}
