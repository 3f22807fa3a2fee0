import { errorText, isNetworkRequestError } from '@/server/apiRequest'
import { currentAccessToken, isOthersSession } from '@/session/signedInUser'
import { changeParked, findParked } from '../parked/parkedJourneys'
import { drainAfterPass, drainPendingJourneys } from '../parked/parkedPass'
import {
  type CreatedMobileTrack,
  createMobileTrack,
  type FinishNote,
  FinishRefusedError,
  finishMobileTrack,
  isPermanentRejection,
  TrackBindingConflictError,
  type UploadResult,
} from '../trackApi'
import { captureState, localResult } from './captureState'
import { ingestionRuntime as runtime } from './ingestionRuntime'
import { schedulePersist } from './persistence'
import { readStoredData } from './restore'
import { start, stop } from './sourceControl'
import { runOfLiveTrack, trackBinding } from './trackBinding'
import { resetTrackState } from './trackReset'

// A journey from its server track over the recording to its finish. Each step may find the network missing.

const NO_EVENT = '请先选择一个活动，再开始旅程。'
const CREATION_FAILED = '旅程创建失败。'
const STARTED_OFFLINE = '当前网络不可用，旅程将在本地记录，恢复网络后可补传。'
const FINISH_OWED = '赛段已结束（离线）：结束确认待补传，联网后自动完成。'

interface JourneyStart {
  accessToken: string
  title: string | null
}

/** A stage run names its track, so that a second try of its finish can't act on the one after it. */
interface OfRun {
  trackId?: string
}

const isNotLive = (trackId?: string) => trackId !== undefined && trackId !== captureState.getState().trackId

function showFailure(message: string): void {
  captureState.setState({ lastError: message, lastUploadResult: localResult(message) })
}

/** Resolves to true once the server track exists; rejects otherwise. */
export async function ensureRemoteTrack({ accessToken, title, trackId }: JourneyStart & OfRun): Promise<true> {
  await readStoredData()
  if (isNotLive(trackId)) return ensureParkedTrack(trackId as string, accessToken)
  const { remoteTrackReady, activeEventId } = captureState.getState()
  if (remoteTrackReady) return true
  if (!activeEventId) {
    showFailure(NO_EVENT)
    throw new Error(NO_EVENT)
  }
  const created = await createForLiveTrack({ accessToken, title, eventId: activeEventId })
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
 * For a track that began without network or came from a log: points that wait get the server track that they lack.
 * Resolves to why that is refused, or null.
 */
export async function ensureTrackForQueue(): Promise<string | null> {
  const accessToken = currentAccessToken()
  const { remoteTrackReady, pointsQueued, uploadEnabled, currentTrackTitle } = captureState.getState()
  if (remoteTrackReady || pointsQueued === 0 || !uploadEnabled) return null
  if (!accessToken || isOthersSession(trackBinding().userId)) return null
  try {
    await ensureRemoteTrack({ accessToken, title: currentTrackTitle })
    return null
  } catch (error) {
    return isNetworkRequestError(error) ? null : errorText(error, CREATION_FAILED)
  }
}

async function createForLiveTrack(
  wanted: JourneyStart & { eventId: string },
  { again = true } = {},
): Promise<CreatedMobileTrack> {
  const { track } = runtime
  const { trackId, deviceId, sourceMode } = captureState.getState()
  try {
    const created = await createMobileTrack({
      ...trackBinding(),
      ...wanted,
      trackId,
      deviceId,
      sourceMode,
      continuesTrackId: track.continuesTrackId,
    })
    if (runtime.track === track) return created
    changeParked(trackId, { remoteTrackReady: true })
  } catch (error) {
    const idTaken = error instanceof TrackBindingConflictError && runtime.track === track && track.queue.length === 0
    if (!idTaken || !again || runOfLiveTrack()) throw error
    resetTrackState()
    runtime.track.continuesTrackId = track.continuesTrackId
    return createForLiveTrack(wanted, { again: false })
  }
  // Another track has taken its place while the server answered.
  throw new Error(CREATION_FAILED)
}

/** Resolves to whether the server track exists: without network the journey is recorded all the same. */
export async function startJourney({ accessToken, title }: JourneyStart): Promise<boolean> {
  void drainPendingJourneys({ accessToken })
  let ready = true
  try {
    await ensureRemoteTrack({ accessToken, title })
  } catch (error) {
    if (!isNetworkRequestError(error)) {
      captureState.setState({ runtimeState: 'error' })
      showFailure(errorText(error, CREATION_FAILED))
      void schedulePersist()
      throw error
    }
    ready = false
    captureState.setState(({ currentTrackTitle }) => ({ currentTrackTitle: currentTrackTitle ?? title }))
    showFailure(STARTED_OFFLINE)
    void schedulePersist()
  }
  await start()
  if (!ready) captureState.setState(({ lastError }) => ({ lastError: lastError ?? STARTED_OFFLINE }))
  return ready
}

interface JourneyEnd {
  accessToken: string
  note?: FinishNote | null
}

/**
 * Whatever happens, the state tells the outcome. Resolves to why the server refused the finish, in which case the
 * track stays, or to null; rejects only when the source can't be stopped.
 */
export async function endJourney({ accessToken, note = null, trackId }: JourneyEnd & OfRun): Promise<string | null> {
  if (isNotLive(trackId)) {
    // Parked as finished already; nothing more than its sending is left.
    await drainAfterPass({ accessToken })
    return null
  }
  const { track } = runtime
  track.finishNote = note
  try {
    await stop()
    // A change of context may have parked the track meanwhile, as finished and with its note.
    if (runtime.track !== track) return null
    const { remoteTrackReady, pointsReceived } = captureState.getState()
    if (!remoteTrackReady) {
      endOffline(track.queue.length)
      return null
    }
    const finished = pointsReceived > 0 ? await reportFinish({ accessToken, note }) : null
    if (finished && !finished.ok) return finished.message
    if (runtime.track !== track) return null
    resetTrackState()
    if (finished) captureState.setState({ lastUploadResult: finished })
  } finally {
    track.finishNote = null
  }
  await drainPendingJourneys({ accessToken })
  return null
}

function endOffline(count: number): void {
  const waiting = count > 0 ? `${count} 个点已存入待补传，联网后自动上传。` : '联网后自动补传。'
  parkAsEnded(`赛段已结束（离线）：${waiting}`)
}

function parkAsEnded(message: string): void {
  resetTrackState()
  captureState.setState({ lastUploadResult: localResult(message, { ok: true }) })
  void schedulePersist()
}

/** The server's word, or null when the track was parked, with its finish still owed. */
async function reportFinish({ accessToken, note }: JourneyEnd): Promise<UploadResult | null> {
  const { track } = runtime
  try {
    const { status, trackId, title } = await finishMobileTrack({
      accessToken,
      trackId: captureState.getState().trackId,
      note,
    })
    if (runtime.track === track && title) captureState.setState({ currentTrackTitle: title })
    return localResult(`旅程已结束：${title ?? trackId}`, { ok: true, status })
  } catch (error) {
    if (runtime.track !== track) return null
    // A server that is busy or wants a new session is asked again without the driver, as one out of reach is.
    const isFinal = error instanceof FinishRefusedError && isPermanentRejection(error.status)
    if (!isFinal) {
      parkAsEnded(FINISH_OWED)
      return null
    }
    captureState.setState({ runtimeState: 'error' })
    showFailure(error.message)
    void schedulePersist()
    return localResult(error.message, { status: error.status })
  }
}
