import { errorText, isNetworkRequestError } from '@/server/apiRequest'
import { isUnjudged, meaningOf } from '@/server/meaning'
import { drainAfterPass, drainPendingJourneys } from '../parked/parkedPass'
import { type FinishNote, statusOf, type UploadResult } from '../trackApi'
import { finishTrack, isFinishRefused } from '../trackFinish'
import { captureState, localResult } from './captureState'
import { ingestionRuntime as runtime } from './ingestionRuntime'
import {
  CREATION_FAILED,
  ensureRemoteTrack,
  isNotLive,
  type JourneyStart,
  type OfRun,
  showFailure,
} from './remoteTrack'
import { start, stop } from './sourceControl'
import { schedulePersist } from './storage/persistence'
import { isLiveTrackUntouched } from './storage/restore'
import { runOfLiveTrack } from './trackBinding'
import { resetTrackState } from './trackReset'

// A journey from its server track over the recording to its finish. Each step may find the network missing.

const STARTED_OFFLINE = '当前网络不可用，旅程将在本地记录，恢复网络后可补传。'
const FINISH_OWED = '赛段已结束（离线）：结束确认待补传，联网后自动完成。'

/** Before the start of a stage: the roadbook version that it will be driven by. */
interface BeforeStart {
  awaitsStartOf?: string
}

/**
 * Begins a stage or a free recording. Resolves to whether the server has the track: without network it is recorded all the
 * same.
 */
export async function startJourney({
  accessToken,
  title,
  awaitsStartOf,
}: JourneyStart & BeforeStart): Promise<boolean> {
  void drainPendingJourneys({ accessToken })
  const { track } = runtime
  // What was recorded on the way there stays a drive of its own.
  const isOnlyForStart = track.awaitsStartOf !== null || (isLiveTrackUntouched() && !runOfLiveTrack())
  track.awaitsStartOf = (isOnlyForStart && awaitsStartOf) || null
  const wasTriedOut = track.isTrial
  track.isTrial = false
  let ready = true
  let reason = STARTED_OFFLINE
  try {
    await ensureRemoteTrack({ accessToken, title })
  } catch (error) {
    // Nobody has refused the journey: its track is created once the server can.
    if (!isUnjudged(error)) {
      if (wasTriedOut && runtime.track === track) {
        // There is no journey that the points since then could belong to.
        Object.assign(track, { isTrial: true, queue: [] })
        captureState.setState({ pointsReceived: 0, pointsQueued: 0 })
      }
      captureState.setState({ runtimeState: 'error' })
      showFailure(errorText(error, CREATION_FAILED))
      void schedulePersist()
      throw error
    }
    ready = false
    if (meaningOf(error) === 'sign in') reason = errorText(error, reason)
    captureState.setState(({ currentTrackTitle }) => ({ currentTrackTitle: currentTrackTitle ?? title }))
    showFailure(reason)
    void schedulePersist()
  }
  await start()
  if (!ready) captureState.setState(({ lastError }) => ({ lastError: lastError ?? reason }))
  return ready
}

/** Runs the source without recording anything, to see whether the phone is fit. A start of the journey records. */
export async function tryOut(): Promise<void> {
  runtime.track.isTrial = runOfLiveTrack() === null
  await start()
}

export async function endTryOut(): Promise<void> {
  if (!runtime.track.isTrial) return
  await stop()
  runtime.track.isTrial = false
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
  // To end the track says that it was a drive, and no mere check.
  Object.assign(track, { finishNote: note, awaitsStartOf: null })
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
  const { trackId } = captureState.getState()
  try {
    const { status, title } = await finishTrack({ accessToken, trackId, note })
    if (runtime.track === track && title) captureState.setState({ currentTrackTitle: title })
    return localResult(`旅程已结束：${title ?? trackId}`, { ok: true, status })
  } catch (error) {
    if (runtime.track !== track) return null
    const message = errorText(error, '旅程结束失败。')
    if (!isFinishRefused(error)) {
      // The driver can read why the parked track waits.
      captureState.setState({ lastError: isNetworkRequestError(error) ? null : message })
      parkAsEnded(FINISH_OWED)
      return null
    }
    captureState.setState({ runtimeState: 'error' })
    showFailure(message)
    void schedulePersist()
    return localResult(message, { status: statusOf(error) })
  }
}
