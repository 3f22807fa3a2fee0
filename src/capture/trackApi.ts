import { now } from '@/platform/clock'
import { monotonicNow } from '@/platform/monotonicClock'
import { type ApiAnswer, type ApiRequest, apiRequest, RequestTimeoutError } from '@/server/apiRequest'
import { isConflict, meaningOf } from '@/server/meaning'
import { fieldsOf, parseJson, textOrNull } from '@/server/readers'
import { currentAccessToken } from '@/session/signedInUser'
import { orSilence } from './oneSilence'
import type { SourceMode } from './sources/gpsSource'
import type { NormalizedPoint } from './trackPoint'

const CREATE_TIMEOUT_MS = 5000
const FINISH_TIMEOUT_MS = 15_000
const UPLOAD_TIMEOUT_MS = 15_000

/** What a driver says about an early end. */
export interface FinishNote {
  early: boolean
  reason: string | null
}

/** The outcome of one batch, also of the ingestion store's own steps; `status` is 0 when no answer came. */
export interface UploadResult {
  ok: boolean
  status: number
  batchSize: number
  sentAt: number
  message: string
  handedOver?: true
  endedByOrganizer?: true
}

export type FinishedMobileTrack = Pick<CreatedMobileTrack, 'status' | 'trackId' | 'title'>

/** A refused creation or finish; the status tells whether asking again can help. */
class TrackRefusedError extends Error {
  constructor(
    message: string,
    readonly status: number,
  ) {
    super(message)
  }
}

/** The server has the track id bound to something else. */
export class TrackBindingConflictError extends TrackRefusedError {
  override name = 'TrackBindingConflictError'
}

/** 0 when no answer came. */
export const statusOf = (error: unknown): number => (error instanceof TrackRefusedError ? error.status : 0)

/** A server that needs longer than the limit would never be heard, and get the same again and again. */
const LONGEST_PATIENCE = 4
let patience = 1

/**
 * As `apiRequest`, for what the phone gives up on a success. After each time-out the limits are doubled, until answers
 * come quickly again.
 */
async function patientRequest(path: string, request: ApiRequest & { timeoutMs: number }): Promise<ApiAnswer> {
  const startedAt = monotonicNow()
  const timeoutMs = request.timeoutMs * patience
  try {
    const answer = await orSilence(() => apiRequest(path, { answerMayBeEmpty: 'with 204', ...request, timeoutMs }))
    if (monotonicNow() - startedAt < request.timeoutMs / 2) patience = 1
    return answer
  } catch (error) {
    if (!(error instanceof RequestTimeoutError)) throw error
    patience = Math.min(LONGEST_PATIENCE, patience * 2)
    throw new RequestTimeoutError(`上传超时（${Math.round(timeoutMs / 1000)} 秒没有响应），稍后自动重试。`)
  }
}

type TokenProvider = () => string | null | undefined
let uploadAccessToken: TokenProvider = currentAccessToken

/** Where point batches find their token: the signed-in user's latest, unless told otherwise. */
export function setUploadAccessTokenProvider(provider: TokenProvider): void {
  uploadAccessToken = provider
}

/** Without one nothing is sent: the server would refuse it, and the points may be anybody's. */
export function uploadToken(): string | null {
  try {
    return uploadAccessToken() || null
  } catch {
    return null
  }
}

interface PointBatch {
  deviceId: string
  eventId?: string | null
  userId?: string | null
  points: readonly NormalizedPoint[]
}

/** @public */
export const buildTrackPointBatchPayload = (batch: PointBatch & { clientSentAt?: number }) => ({
  device_id: batch.deviceId,
  event_id: batch.eventId ?? null,
  user_id: batch.userId ?? null,
  client_sent_at: batch.clientSentAt ?? now(),
  points: batch.points,
})

/** A batch as the technical details show it. */
export const payloadPreview = (batch: PointBatch & { trackId: string }): string =>
  JSON.stringify(
    { request_path: `/api/v1/tracks/${batch.trackId}/points`, body: buildTrackPointBatchPayload(batch) },
    null,
    2,
  )

export function ingestPath(template: string, trackId: string): string {
  const path = template.startsWith('/') ? template : `/${template}`
  const id = encodeURIComponent(trackId)
  return path.includes('{track_id}')
    ? path.replaceAll('{track_id}', () => id)
    : `${path.replace(/\/$/, '')}/${id}/points`
}

/** Rejects only when no answer came; a refusal is a result like any other. */
export async function uploadPointBatch(
  batch: PointBatch & { apiBaseUrl: string; ingestPathTemplate: string; trackId: string; timeoutMs?: number },
): Promise<UploadResult> {
  const { timeoutMs = UPLOAD_TIMEOUT_MS } = batch
  // After an empty battery the phone's clock may have begun anew: what is sent was recorded before.
  const sentAt = Math.max(now(), batch.points.at(-1)?.device_time ?? 0)
  const answer = await patientRequest(ingestPath(batch.ingestPathTemplate, batch.trackId), {
    method: 'POST',
    base: batch.apiBaseUrl.replace(/\/$/, ''),
    token: uploadToken(),
    body: buildTrackPointBatchPayload({ ...batch, clientSentAt: sentAt }),
    timeoutMs,
  })
  const flags = fieldsOf(answer.ok && answer.json)
  return {
    ok: answer.ok,
    status: answer.status,
    batchSize: batch.points.length,
    sentAt,
    message: answer.text || answer.statusText || 'OK',
    ...(flags.handed_over === true && { handedOver: true }),
    ...(flags.ended_by_organizer === true && { endedByOrganizer: true }),
  }
}

/** What the server says in a refusal's body, without the form that it is sent in; empty when that is all there is. */
export function wordsOfRefusal(message: string): string {
  const json = parseJson(message)
  if (json !== null) return textOrNull(fieldsOf(json).detail) ?? ''
  return message.trimStart().startsWith('<') ? '' : message
}

/** A failed upload in the words for the driver. The result's own message stays as the server sent it. */
export const describeFailure = ({ status, message }: Pick<UploadResult, 'status' | 'message'>): string =>
  wordsOfRefusal(message) || `服务器暂时没有收下数据（HTTP ${status}），稍后自动重试。`

/** Whether sending the same again can't help. */
export const isPermanentRejection = (status: unknown): boolean => ['faulty', 'closed'].includes(meaningOf({ status }))

export const isEndedByOrganizer = (body: string): boolean => fieldsOf(parseJson(body)).ended_by_organizer === true

export async function createMobileTrack(track: {
  accessToken: string
  eventId: string
  deviceId: string
  trackId: string
  /** The track of another phone that this one goes on with. */
  continuesTrackId?: string | null
  sourceMode: SourceMode
  title?: string | null
  stageId?: string | null
  roadbookVersionId?: string | null
}) {
  const answer = await patientRequest(`/api/v1/mobile/events/${encodeURIComponent(track.eventId)}/tracks`, {
    method: 'POST',
    token: track.accessToken,
    timeoutMs: CREATE_TIMEOUT_MS,
    body: {
      device_id: track.deviceId,
      track_id: track.trackId,
      source_mode: track.sourceMode,
      title: track.title ?? null,
      ...(track.continuesTrackId && { continues_track_id: track.continuesTrackId }),
      // The server takes a stage only together with the roadbook version that is driven.
      ...(track.stageId &&
        track.roadbookVersionId && { stage_id: track.stageId, roadbook_version_id: track.roadbookVersionId }),
    },
  })
  if (!answer.ok) {
    const message = answer.detail ?? '旅程创建失败。'
    const bound = isConflict(answer) && message.startsWith('track already bound to a different')
    throw new (bound ? TrackBindingConflictError : TrackRefusedError)(message, answer.status)
  }
  const body = fieldsOf(answer.json)
  return {
    status: answer.status,
    trackId: textOrNull(body.track_id) ?? track.trackId,
    title: textOrNull(body.title),
    stageId: textOrNull(body.stage_id),
    roadbookVersionId: textOrNull(body.roadbook_version_id),
  }
}

export type CreatedMobileTrack = Awaited<ReturnType<typeof createMobileTrack>>

export async function finishMobileTrack(track: {
  accessToken: string
  trackId: string
  note?: FinishNote | null
}): Promise<FinishedMobileTrack> {
  const { note } = track
  const answer = await patientRequest(`/api/v1/mobile/tracks/${encodeURIComponent(track.trackId)}/finish`, {
    method: 'POST',
    token: track.accessToken,
    timeoutMs: FINISH_TIMEOUT_MS,
    body: note ? { early: note.early, reason: note.reason } : undefined,
  })
  if (!answer.ok) throw new TrackRefusedError(answer.detail ?? '旅程结束失败。', answer.status)
  const body = fieldsOf(answer.json)
  return { status: answer.status, trackId: textOrNull(body.track_id) ?? track.trackId, title: textOrNull(body.title) }
}
