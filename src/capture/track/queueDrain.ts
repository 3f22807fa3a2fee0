import { now } from '@/platform/clock'
import { errorText } from '@/server/apiRequest'
import { appConfig } from '@/server/appConfig'
import { isOthersSession } from '@/session/signedInUser'
import { dropParkedPoints } from '../parked/parkedJourneys'
import { describeFailure, isPermanentRejection, payloadPreview, type UploadResult, uploadPointBatch } from '../trackApi'
import { type NormalizedPoint, takeBatch } from '../trackPoint'
import { archiveRejectedBatch, describeRejection } from '../vault/rejectedBatch'
import { captureState, localResult } from './captureState'
import { type LiveTrack, ingestionRuntime as runtime, SEQUENCE_GAP } from './ingestionRuntime'
import { persistNow, schedulePersist } from './persistence'
import { trackBinding } from './trackBinding'
import { liveTrackAsJourney } from './trackReset'

const QUEUE_EMPTY = '当前没有待上传的轨迹点，请先开始轨迹或导入文件。'
const NO_SERVER_TRACK = '旅程尚未同步到服务器，GPS 点已保存在本地。'
const UPLOAD_OFF = '当前已关闭上传，仅保留本地预览。'

let running: Promise<boolean> | null = null
/** The last drain could not send everything. The next one comes with the timer, not with every further point. */
let held = false

/**
 * Sends what is queued, batch after batch; resolves to whether nothing was held up. There is one drain at a time; who
 * asks meanwhile waits for that one.
 */
export function drainQueue({ notifyIfEmpty = false } = {}): Promise<boolean> {
  running ??= Promise.resolve()
    .then(() => drain(notifyIfEmpty))
    .finally(() => {
      running = null
    })
  return running
}

let timer: ReturnType<typeof setInterval> | undefined

/** Drains every five seconds: while a source runs, and after that until the server has everything. */
export function keepDraining(): void {
  timer ??= setInterval(() => {
    const { remoteTrackReady, uploadEnabled } = captureState.getState()
    const canSend = runtime.track.queue.length > 0 && remoteTrackReady && uploadEnabled
    if (runtime.currentSource || canSend) return void drainQueue()
    clearInterval(timer)
    timer = undefined
  }, appConfig.flushIntervalMs)
}

/** Switching uploads on sends what has gathered. */
export function toggleUploadEnabled(): void {
  const uploadEnabled = !captureState.getState().uploadEnabled
  captureState.setState({ uploadEnabled })
  void schedulePersist()
  if (uploadEnabled && runtime.track.queue.length > 0) void drainQueue()
}

/** Doesn't wait for the timer when a whole batch is there. */
export function drainFullBatch(): void {
  if (runtime.track.queue.length >= appConfig.maxBatchPoints && !held) void drainQueue()
}

async function drain(notifyIfEmpty: boolean): Promise<boolean> {
  const { track } = runtime
  if (track.queue.length > 0) held = !(await sendAll(track))
  else if (notifyIfEmpty) captureState.setState({ lastUploadResult: localResult(QUEUE_EMPTY), lastError: QUEUE_EMPTY })
  else return true
  if (held) keepDraining()
  void schedulePersist()
  return !held
}

async function sendAll(track: LiveTrack): Promise<boolean> {
  const { queue } = track
  if (!captureState.getState().remoteTrackReady) {
    const lastUploadResult = localResult(NO_SERVER_TRACK, { batchSize: queue.length })
    captureState.setState({ lastUploadResult, lastError: NO_SERVER_TRACK })
    return false
  }
  // While points keep coming there would always be one more to send; those wait for the next drain.
  let due = queue.length
  while (due > 0 || queue.length >= appConfig.maxBatchPoints) {
    const { batch } = takeBatch(queue, appConfig.maxBatchPoints)
    if (!(await sendBatch(track, batch))) return false
    due -= batch.length
  }
  return true
}

/** Whether the drain may go on. The batch stays in the queue until it is known to be somewhere else. */
async function sendBatch(track: LiveTrack, batch: NormalizedPoint[]): Promise<boolean> {
  await keepNumbersAhead(track, batch)
  const { apiBaseUrl, ingestPathTemplate, deviceId, trackId, uploadEnabled } = captureState.getState()
  const { userId, eventId } = trackBinding()
  if (runtime.track !== track || isOthersSession(userId)) return false

  const upload = { trackId, deviceId, eventId, userId, points: batch }
  captureState.setState({ lastPayloadPreview: payloadPreview(upload) })
  if (!uploadEnabled) {
    captureState.setState({ lastUploadResult: localResult(UPLOAD_OFF, { batchSize: batch.length }) })
    return false
  }
  const address = { apiBaseUrl, ingestPathTemplate, timeoutMs: appConfig.uploadTimeoutMs }
  const result = await uploadPointBatch({ ...upload, ...address }).catch((error) =>
    localResult(errorText(error, '未知上传失败'), { batchSize: batch.length }),
  )
  if (result.handedOver) captureState.setState({ handedOverTrackId: trackId })
  if (result.endedByOrganizer) captureState.setState({ organizerEndedTrackId: trackId })

  if (!result.ok) {
    return isPermanentRejection(result.status) ? letGoOfRefused(track, batch, result) : fail(track, result)
  }
  if (runtime.track !== track) {
    dropParkedPoints(trackId, batch)
    return false
  }
  track.queue.splice(0, batch.length)
  captureState.setState(({ pointsUploaded }) => ({
    pointsUploaded: pointsUploaded + batch.length,
    pointsQueued: track.queue.length,
    lastUploadAt: now(),
    lastUploadResult: result,
    lastError: null,
  }))
  void schedulePersist()
  return true
}

/** No number reaches the server that a restart could give out again. */
async function keepNumbersAhead({ savedSequenceNo }: LiveTrack, batch: NormalizedPoint[]): Promise<void> {
  const last = batch.at(-1)?.sequence_no ?? 0
  if (savedSequenceNo !== null && last >= savedSequenceNo + SEQUENCE_GAP) await persistNow()
}

function fail(track: LiveTrack, lastUploadResult: UploadResult, lastError = describeFailure(lastUploadResult)): false {
  if (runtime.track !== track) return false
  captureState.setState(({ uploadFailures }) => ({
    pointsQueued: track.queue.length,
    uploadFailures: uploadFailures + 1,
    lastUploadResult,
    lastError,
  }))
  return false
}

async function letGoOfRefused(track: LiveTrack, batch: NormalizedPoint[], result: UploadResult): Promise<boolean> {
  // A track that was parked meanwhile takes its refusal to the next pass over the parked journeys.
  const journey = runtime.track === track && liveTrackAsJourney({ finished: false })
  if (!journey) return false
  const reason = describeRejection(result.status, result.message, batch.length)
  try {
    await archiveRejectedBatch({ journey: { ...journey, points: batch, pointsUploaded: 0 }, reason })
  } catch {
    return fail(track, result)
  }
  if (runtime.track !== track) {
    dropParkedPoints(journey.trackId, batch, { uploaded: false })
    return false
  }
  track.queue.splice(0, batch.length)
  fail(track, result, reason)
  void schedulePersist()
  return true
}
