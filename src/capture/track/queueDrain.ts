import { now } from '@/platform/clock'
import { onNetworkReturn } from '@/platform/network'
import { errorText } from '@/server/apiRequest'
import { appConfig } from '@/server/appConfig'
import { isNotFound } from '@/server/meaning'
import { isOthersSession } from '@/session/signedInUser'
import { batchSizeFor, judgeRefusal, noteAccepted } from '../badPointSearch'
import { dropParkedPoints } from '../parked/parkedJourneys'
import {
  describeFailure,
  isPermanentRejection,
  payloadPreview,
  type UploadResult,
  uploadPointBatch,
  uploadToken,
} from '../trackApi'
import { type NormalizedPoint, takeBatch } from '../trackPoint'
import { archiveRejectedBatch, describeRejection } from '../vault/rejectedBatch'
import { captureState, localResult } from './captureState'
import { type LiveTrack, ingestionRuntime as runtime, SEQUENCE_GAP } from './ingestionRuntime'
import { createMissingTrack, mayServerHave } from './remoteTrack'
import { persistNow, schedulePersist } from './storage/persistence'
import { isRunUnconfirmed, trackBinding } from './trackBinding'
import { liveTrackAsJourney } from './trackReset'

const QUEUE_EMPTY = '当前没有待上传的轨迹点，请先开始轨迹或导入文件。'
const UPLOAD_OFF = '当前已关闭上传，仅保留本地预览。'

/** After failures the waits between two drains grow up to this many ticks of the timer. */
const LONGEST_WAIT_TICKS = 6

let running: Promise<boolean> | null = null
/**
 * How many drains in a row could not send everything. The next one comes with the timer, not with every further point.
 */
let failures = 0
/** Up to which point the server has a track whose run isn't confirmed. */
const copied = new WeakMap<LiveTrack, number>()

const numberOfLast = (points: readonly NormalizedPoint[]): number => points.at(-1)?.sequence_no ?? 0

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
let ticksToWait = 0

/**
 * Drains every five seconds, after failures less often: while a source runs, and after that until the server has
 * everything or nobody is signed in who could send it.
 */
export function keepDraining(): void {
  timer ??= setInterval(() => {
    const canSend = runtime.track.queue.length > 0 && captureState.getState().uploadEnabled && uploadToken() !== null
    if (runtime.currentSource || canSend) {
      ticksToWait -= 1
      if (ticksToWait < 0) void drainQueue()
      return
    }
    clearInterval(timer)
    timer = undefined
  }, appConfig.flushIntervalMs)
}

onNetworkReturn(() => {
  failures = 0
  if (runtime.track.queue.length > 0) void drainQueue()
})

/** Switching uploads on sends what has gathered. */
export function toggleUploadEnabled(): void {
  const uploadEnabled = !captureState.getState().uploadEnabled
  captureState.setState({ uploadEnabled })
  void schedulePersist()
  if (uploadEnabled && runtime.track.queue.length > 0) void drainQueue()
}

/** Doesn't wait for the timer when a whole batch is there. */
export function drainFullBatch(): void {
  if (runtime.track.queue.length >= appConfig.maxBatchPoints && failures === 0) void drainQueue()
}

async function drain(notifyIfEmpty: boolean): Promise<boolean> {
  const { track } = runtime
  let isDone = true
  if (track.queue.length > 0) isDone = await sendAll(track)
  else if (notifyIfEmpty) captureState.setState({ lastUploadResult: localResult(QUEUE_EMPTY), lastError: QUEUE_EMPTY })
  else return true
  failures = isDone ? 0 : failures + 1
  ticksToWait = Math.min(LONGEST_WAIT_TICKS, failures) - 1
  if (!isDone) keepDraining()
  void schedulePersist()
  return isDone
}

async function sendAll(track: LiveTrack): Promise<boolean> {
  const { queue } = track
  const accessToken = uploadToken()
  if (!accessToken || isOthersSession(trackBinding().userId)) return false
  const obstacle = await createMissingTrack(accessToken)
  if (runtime.track !== track) return false
  if (obstacle) {
    captureState.setState({ lastUploadResult: localResult(obstacle, { batchSize: queue.length }), lastError: obstacle })
    return false
  }
  // While points keep coming there would always be one more to send; those wait for the next drain.
  const lastDue = numberOfLast(queue)
  while ((queue[0]?.sequence_no ?? Number.POSITIVE_INFINITY) <= lastDue || queue.length >= appConfig.maxBatchPoints) {
    const { batch } = takeBatch(queue, batchSizeFor(captureState.getState().trackId))
    const isCopied = isRunUnconfirmed() && numberOfLast(batch) <= (copied.get(track) ?? 0)
    // To hear whether the run is confirmed by now, one point is enough.
    if (!(await sendBatch(track, isCopied ? batch.slice(0, 1) : batch))) return false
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
    // A track that the server has lost is created again by the next drain.
    if (isNotFound(result) && runtime.track === track) captureState.setState({ remoteTrackReady: false })
    return isPermanentRejection(result.status) ? letGoOfRefused(track, batch, result) : fail(track, result)
  }
  noteAccepted(trackId, batch.length)
  failures = 0
  if (isRunUnconfirmed() && !result.handedOver) track.isConfirmed = await mayServerHave(track)
  if (runtime.track !== track) {
    dropParkedPoints(trackId, batch)
    return false
  }
  // The points stay, and are sent again: the run may have to go on under another track.
  if (isRunUnconfirmed()) {
    copied.set(track, Math.max(copied.get(track) ?? 0, numberOfLast(batch)))
    captureState.setState({ lastUploadAt: now() })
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
  if (savedSequenceNo !== null && numberOfLast(batch) >= savedSequenceNo + SEQUENCE_GAP) await persistNow()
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

async function letGoOfRefused(track: LiveTrack, sent: NormalizedPoint[], result: UploadResult): Promise<boolean> {
  // A track that was parked meanwhile takes its refusal to the next pass over the parked journeys.
  const journey = runtime.track === track && liveTrackAsJourney({ finished: false })
  if (!journey) return false
  const verdict = judgeRefusal(journey.trackId, result, sent.length)
  if (verdict === 'halve') return true
  const batch = verdict === 'everything' ? track.queue.slice() : sent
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
