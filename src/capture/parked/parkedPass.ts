import { now } from '@/platform/clock'
import { growingWaits } from '@/platform/growingWaits'
import { errorText, isNetworkRequestError } from '@/server/apiRequest'
import { appConfig } from '@/server/appConfig'
import { isNotFound, meaningOf } from '@/server/meaning'
import { isOthersSession } from '@/session/signedInUser'
import { batchSizeFor, judgeRefusal, noteAccepted } from '../badPointSearch'
import { captureState, localResult } from '../track/captureState'
import { ingestionRuntime as runtime } from '../track/ingestionRuntime'
import { saveParkedJourneys } from '../track/storage/persistence'
import { deleteLog } from '../track/storage/trackLog'
import {
  createMobileTrack,
  describeFailure,
  isPermanentRejection,
  statusOf,
  TrackBindingConflictError,
  uploadPointBatch,
  uploadToken,
} from '../trackApi'
import { finishTrack, isFinishRefused } from '../trackFinish'
import { takeBatch } from '../trackPoint'
import { archiveRejectedBatch, describeRefusedFinish, describeRejection } from '../vault/rejectedBatch'
import { changeParked, changePendingJourneys, dropParkedPoints, markArchivedRejection } from './parkedJourneys'
import { findParked } from './parkedList'
import {
  isArchivedRejection,
  orderedPendingJourneys,
  type PendingJourney,
  removePendingJourney,
  saysArchived,
} from './pendingJourney'

/** What a step on a journey means for the pass: the next step, the next journey, or nothing more for now. */
type Verdict = 'go on' | 'next journey' | 'stop'

/** A server in trouble with one track may take the others; with more in a row it is the server. */
const MOST_TROUBLES = 2
let troubles = 0

/**
 * Whether the next journey is worth a try after this refusal; 0 stands for no answer. Five parked drives must not ask a
 * server in trouble.
 */
function verdictOn(status: number): Verdict {
  const meaning = meaningOf({ status })
  troubles = meaning === 'later' ? troubles + 1 : 0
  return status === 0 || meaning === 'sign in' || troubles >= MOST_TROUBLES ? 'stop' : 'next journey'
}

/** Tracks of which the vault has something that the server doesn't. */
const refusedInPart = new Set<string>()

let running: Promise<void> | null = null

/** One for each track that failed, and one for the server as a whole. */
const waits = growingWaits()
const SERVER = 'server'

interface Drain {
  accessToken: string | null
  /** The clock asks, and no person: what has failed waits, longer each time. */
  isTimed?: boolean
}

/**
 * One pass over the parked journeys, oldest first: creates the server track, sends the points, reports the finish.
 * Without a token only points go out, for tracks that the server knows. One pass at a time; journeys parked
 * meanwhile wait for the next.
 */
export async function drainPendingJourneys({ accessToken, isTimed = false }: Drain): Promise<void> {
  if (running) return
  if (!isTimed) waits.beginAnew()
  else if (!waits.isOver(SERVER)) return
  running = pass(accessToken).finally(() => {
    running = null
  })
  await running
}

/** For callers that need the outcome: a pass under way may have begun without their journey, or without a token. */
export async function drainAfterPass(by: { accessToken: string }): Promise<void> {
  while (running) await running.catch(() => {})
  await drainPendingJourneys(by)
}

async function pass(accessToken: string | null): Promise<void> {
  troubles = 0
  // A kill now would bring a parked track back to life, and its next points would get numbers that are sent here.
  await saveParkedJourneys()
  for (const { trackId } of orderedPendingJourneys(runtime.pendingJourneys)) {
    if (!waits.isOver(trackId)) continue
    const verdict = await sendJourney(trackId, accessToken)
    if (verdict === 'stop') {
      // Otherwise uploads were switched off, and nothing has failed.
      if (accessToken && findSendable(trackId)) waits.failed(SERVER)
      return
    }
    if (findParked(trackId)) waits.failed(trackId)
    else waits.succeeded(trackId)
  }
  waits.succeeded(SERVER)
}

async function sendJourney(trackId: string, accessToken: string | null): Promise<Verdict> {
  for (const step of [ensureTrack, sendPoints, reportFinish]) {
    const journey = findSendable(trackId)
    const verdict = journey ? await step(journey, accessToken) : 'stop'
    if (verdict !== 'go on') return verdict
  }
  const journey = findParked(trackId)
  if (journey) conclude(journey)
  return 'next journey'
}

/** Asked anew before each request: uploads may be off by now, and the phone may be in other hands. */
function findSendable(trackId: string): PendingJourney | null {
  const journey = findParked(trackId)
  if (!journey || !captureState.getState().uploadEnabled) return null
  if (uploadToken() === null || isOthersSession(journey.userId)) return null
  return journey
}

async function ensureTrack(journey: PendingJourney, accessToken: string | null): Promise<Verdict> {
  const { trackId, eventId } = journey
  if (journey.remoteTrackReady) return 'go on'
  if (!accessToken || !eventId) return 'next journey'
  // A check that was left before the server knew of it begins no stage there, and takes none from the phone that drives it.
  const stage = journey.finished ? {} : { title: null, stageId: null, continuesTrackId: null }
  try {
    const created = await createMobileTrack({ ...journey, ...stage, eventId, accessToken })
    // If it did know of the stage, a finish would make it a driven one.
    changeParked(trackId, { finished: journey.finished || created.stageId === null })
  } catch (error) {
    if (isNetworkRequestError(error)) return 'stop'
    const message = errorText(error, '补建轨迹失败。')
    if (saysArchived(message)) markArchivedRejection(trackId)
    else if (error instanceof TrackBindingConflictError) return trackExists(trackId)
    else changeParked(trackId, { lastError: message })
    return verdictOn(statusOf(error))
  }
  return trackExists(trackId)
}

function trackExists(trackId: string): Verdict {
  changeParked(trackId, { remoteTrackReady: true })
  return 'go on'
}

async function sendPoints({ trackId }: PendingJourney): Promise<Verdict> {
  for (;;) {
    const journey = findSendable(trackId)
    if (!journey) return 'stop'
    if (journey.points.length === 0) return 'go on'
    const verdict = await sendBatch(journey)
    if (verdict !== 'go on') return verdict
  }
}

async function sendBatch(journey: PendingJourney): Promise<Verdict> {
  const { trackId } = journey
  const { apiBaseUrl, ingestPathTemplate } = captureState.getState()
  const { batch: sent } = takeBatch(journey.points, batchSizeFor(trackId))
  const address = { apiBaseUrl, ingestPathTemplate, timeoutMs: appConfig.uploadTimeoutMs }
  const { ok, status, message } = await uploadPointBatch({ ...journey, ...address, points: sent }).catch((error) =>
    localResult(errorText(error, '网络异常')),
  )
  if (ok) {
    noteAccepted(trackId, sent.length)
    dropParkedPoints(trackId, sent)
    return 'go on'
  }
  if (isArchivedRejection(status, message)) {
    markArchivedRejection(trackId)
    return 'next journey'
  }
  if (isPermanentRejection(status)) {
    const verdict = judgeRefusal(trackId, { status }, sent.length)
    if (verdict === 'halve') return 'go on'
    const batch = verdict === 'everything' ? journey.points : sent
    const reason = describeRejection(status, message, batch.length)
    try {
      await archiveRejectedBatch({ journey: { ...journey, points: batch }, reason })
    } catch {
      changeParked(trackId, { lastError: describeFailure({ status, message }) })
      return 'next journey'
    }
    refusedInPart.add(trackId)
    dropParkedPoints(trackId, batch, { uploaded: false, lastError: reason })
    return 'go on'
  }
  // A track that the server has lost is created again by the next pass.
  const lastError = describeFailure({ status, message })
  changeParked(trackId, { lastError, ...(isNotFound({ status }) && { remoteTrackReady: false }) })
  return verdictOn(status)
}

async function reportFinish(journey: PendingJourney, accessToken: string | null): Promise<Verdict> {
  const { trackId } = journey
  if (!journey.finished) return 'go on'
  if (!accessToken) return 'stop'
  try {
    await finishTrack({ accessToken, trackId, note: journey.finishNote })
  } catch (error) {
    if (isNetworkRequestError(error)) return 'stop'
    const message = errorText(error, '旅程结束失败。')
    if (isFinishRefused(error)) return keepRefusedFinish(journey, message)
    changeParked(trackId, { lastError: message, ...(isNotFound(error) && { remoteTrackReady: false }) })
    return verdictOn(statusOf(error))
  }
  return 'go on'
}

/** The server's track stays open, which its driver has to see: the vault keeps the finish with its note. */
async function keepRefusedFinish(journey: PendingJourney, words: string): Promise<Verdict> {
  const reason = describeRefusedFinish(words)
  try {
    await archiveRejectedBatch({ journey: { ...journey, points: [] }, reason })
    return 'go on'
  } catch {
    changeParked(journey.trackId, { lastError: reason })
    return 'next journey'
  }
}

function conclude({ trackId, title, pointsUploaded }: PendingJourney): void {
  changePendingJourneys(removePendingJourney(runtime.pendingJourneys, trackId))
  // What went to the vault may not have reached the disk yet; the log then ends in its own time.
  if (!refusedInPart.delete(trackId)) void deleteLog(trackId)
  const message = `已补传一条旅程：${title ?? trackId}（${pointsUploaded} 个点）`
  captureState.setState({
    lastUploadResult: localResult(message, { ok: true, status: 200, batchSize: pointsUploaded }),
    lastUploadAt: now(),
  })
}
