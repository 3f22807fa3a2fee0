import { atMost } from '@/platform/patience'
import { until } from '@/platform/store'
import { errorText, NetworkRequestError } from '@/server/apiRequest'
import { isUnjudged } from '@/server/meaning'
import { changeParked } from '../parked/parkedJourneys'
import { findParked } from '../parked/parkedList'
import { drainAfterPass } from '../parked/parkedPass'
import { type CreatedMobileTrack, createMobileTrack, TrackBindingConflictError } from '../trackApi'
import { captureState, localResult } from './captureState'
import { type LiveTrack, ingestionRuntime as runtime } from './ingestionRuntime'
import { schedulePersist } from './storage/persistence'
import { readStoredData } from './storage/restore'
import { phaseOfLiveTrack, runOfLiveTrack, trackBinding } from './trackBinding'
import { resetTrackState } from './trackReset'

// The server's side of the live track.

const NO_EVENT = '请先选择一个活动，再开始旅程。'
export const CREATION_FAILED = '旅程创建失败。'
const NO_SERVER_TRACK = '旅程尚未同步到服务器，GPS 点已保存在本地。'

export interface JourneyStart {
  accessToken: string
  title: string | null
}

/** A stage run names its track, so that a second try of its finish can't act on the one after it. */
export interface OfRun {
  trackId?: string
}

export const isNotLive = (trackId?: string) => trackId !== undefined && trackId !== captureState.getState().trackId

export function showFailure(message: string): void {
  captureState.setState({ lastError: message, lastUploadResult: localResult(message) })
}

/** Callers that need the server track while it is being created share that one request. */
let creation: { track: LiveTrack; created: Promise<CreatedMobileTrack> } | null = null

/** Just after the start of the app the selected event may still be on its way here. */
const SELECTION_MS = 5000

/** Resolves to true once the server track exists; rejects otherwise. */
export async function ensureRemoteTrack({ accessToken, title, trackId }: JourneyStart & OfRun): Promise<true> {
  await readStoredData()
  if (isNotLive(trackId)) return ensureParkedTrack(trackId as string, accessToken)
  if (!runtime.selection)
    await atMost(
      SELECTION_MS,
      until(captureState, () => runtime.selection !== null),
    )
  if (captureState.getState().remoteTrackReady) return true
  const { eventId } = trackBinding()
  if (!eventId) {
    showFailure(NO_EVENT)
    throw new Error(NO_EVENT)
  }
  const { track } = runtime
  if (creation?.track !== track) {
    const created = createForLiveTrack({ accessToken, title, eventId })
    creation = { track, created }
    const forget = () => {
      if (creation?.created === created) creation = null
    }
    created.then(forget, forget)
  }
  const created = await creation.created
  const message = `旅程已创建：${created.title ?? created.trackId}`
  captureState.setState(({ currentTrackTitle }) => ({
    currentTrackTitle: created.title ?? currentTrackTitle ?? title,
    remoteTrackReady: true,
    lastError: null,
    lastUploadResult: localResult(message, { ok: true, status: created.status }),
  }))
  void schedulePersist()
  return true
}

async function ensureParkedTrack(trackId: string, accessToken: string): Promise<true> {
  await drainAfterPass({ accessToken })
  const left = findParked(trackId)
  if (left && !left.remoteTrackReady) throw new Error(left.lastError ?? CREATION_FAILED)
  return true
}

/** The points that a track still has to send, live or parked. */
export function countPointsLeft(trackId: string): number {
  return isNotLive(trackId) ? (findParked(trackId)?.points.length ?? 0) : runtime.track.queue.length
}

/**
 * For whatever sends points: a track that began without network, came from a log or was lost by the server gets its
 * server track. Resolves to why it has none, or null.
 */
export async function createMissingTrack(accessToken: string): Promise<string | null> {
  const { remoteTrackReady, uploadEnabled, currentTrackTitle } = captureState.getState()
  if (remoteTrackReady) return null
  // What would end the run on another phone waits until the driver goes on with it on this one.
  const wouldTakeOver = phaseOfLiveTrack() === 'checked' && runtime.track.continuesTrackId !== null
  if (!uploadEnabled || !trackBinding().eventId || wouldTakeOver) return NO_SERVER_TRACK
  try {
    await ensureRemoteTrack({ accessToken, title: currentTrackTitle })
    return null
  } catch (error) {
    return isUnjudged(error) ? NO_SERVER_TRACK : errorText(error, CREATION_FAILED)
  }
}

/** Whether the server may have the live track; `isRestored` while it has not gone on since the app started. */
type TrackGuard = (live: { isRestored: boolean }) => Promise<boolean>

let guard: TrackGuard = async () => true

/**
 * Until the guard, which is in `execution/handover/otherRun.ts`, says yes the points wait on the phone, as they do without
 * network. For a run it has to say so again once the server has the track: another phone may have begun it at the same
 * moment.
 */
export function guardServerTrack(guardOfRun: TrackGuard): void {
  guard = guardOfRun
}

export const mayServerHave = async ({ isTrial, restored }: LiveTrack): Promise<boolean> =>
  !isTrial && (await guard({ isRestored: restored }))

async function createForLiveTrack(
  wanted: JourneyStart & { eventId: string },
  { again = true } = {},
): Promise<CreatedMobileTrack> {
  const { track } = runtime
  if (!(await mayServerHave(track))) throw new NetworkRequestError(NO_SERVER_TRACK)
  const { trackId, deviceId, sourceMode } = captureState.getState()
  const mayBeAnother = () => again && runtime.track === track && !runOfLiveTrack()
  const createAnother = () => {
    resetTrackState()
    const { continuesTrackId, apartFromTrackId, awaitsStartOf } = track
    Object.assign(runtime.track, { continuesTrackId, apartFromTrackId, awaitsStartOf })
    return createForLiveTrack(wanted, { again: false })
  }
  try {
    const created = await createMobileTrack({
      ...trackBinding(),
      ...wanted,
      trackId,
      deviceId,
      sourceMode,
      continuesTrackId: track.continuesTrackId,
    })
    // With its battery the phone may have forgotten a check. The server hasn't, nor the roadbook version of that time, and
    // would refuse the waypoints of another.
    const { roadbookVersionId: known } = created
    const isForgotten = known !== null && track.awaitsStartOf !== null && known !== track.awaitsStartOf
    if (isForgotten && mayBeAnother()) return createAnother()
    if (runtime.track === track) return created
    changeParked(trackId, { remoteTrackReady: true })
  } catch (error) {
    const idTaken = error instanceof TrackBindingConflictError && track.queue.length === 0
    if (!idTaken || !mayBeAnother()) throw error
    return createAnother()
  }
  // Another track has taken its place while the server answered.
  throw new Error(CREATION_FAILED)
}
