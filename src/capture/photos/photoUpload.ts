import { waitAfter } from '@/platform/growingWaits'
import type { ConnectionType } from '@/platform/network'
import { fieldsOf } from '@/server/readers'
import { type JourneyPhoto, markCloudDeleted } from './journeyPhoto'

// When a photo may go to the server, which one is next, and what an answer means.

export interface GateInput {
  /** The track of a stage that is being driven. */
  executingTrackId: string | null
  network: ConnectionType
  wifiOnly: boolean
  /** The user asked for it just now. */
  manual: boolean
}

export type UploadGate = { allowed: true } | { allowed: false; reason: 'executing' | 'offline' | 'wifi_only' }

export function uploadGate({ executingTrackId, network, wifiOnly, manual }: GateInput): UploadGate {
  if (executingTrackId !== null) return { allowed: false, reason: 'executing' }
  if (network === 'none') return { allowed: false, reason: 'offline' }
  if (wifiOnly && !manual && network !== 'wifi') return { allowed: false, reason: 'wifi_only' }
  return { allowed: true }
}

export interface UploadConditions extends GateInput {
  /** Their points and waypoints go first. */
  tracksWithPendingData: readonly string[]
}

/** A time further away than any wait comes from a clock that was wrong. */
const isDue = ({ nextAttemptAt }: JourneyPhoto, now: number) =>
  nextAttemptAt <= now || nextAttemptAt - now > LONGEST_WAIT_MS

export function nextPhotoToUpload(
  records: readonly JourneyPhoto[],
  conditions: UploadConditions,
  now: number,
): JourneyPhoto | null {
  if (!uploadGate(conditions).allowed) return null
  const due = records.filter(
    (photo) =>
      photo.status === 'ready' &&
      photo.consentAt !== null &&
      !photo.cloudDeleted &&
      isDue(photo, now) &&
      !conditions.tracksWithPendingData.includes(photo.trackId),
  )
  return due.reduce<JourneyPhoto | null>(
    (first, photo) => (first === null || photo.capturedAt < first.capturedAt ? photo : first),
    null,
  )
}

const FIRST_WAIT_MS = 30_000
const LONGEST_WAIT_MS = 1_800_000

export const backoffMs = (attempts: number): number => waitAfter(attempts, FIRST_WAIT_MS, LONGEST_WAIT_MS)

export type UploadOutcome =
  { kind: 'uploaded'; serverId: string } | { kind: 'gone' } | { kind: 'rejected' | 'retry'; message: string }

export function classifyUploadResponse(status: number, body: unknown): UploadOutcome {
  const { id, detail } = fieldsOf(body)
  const reason = typeof detail === 'string' ? detail : null
  if ((status === 200 || status === 201) && typeof id === 'string') return { kind: 'uploaded', serverId: id }
  if (status === 410) return { kind: 'gone' }
  if (status === 403 || status === 409) return { kind: 'rejected', message: reason ?? '服务端不收这张照片' }
  return { kind: 'retry', message: reason ?? `上传失败（${status}）` }
}

export function applyUploadOutcome(photo: JourneyPhoto, outcome: UploadOutcome, now: number): JourneyPhoto {
  switch (outcome.kind) {
    case 'uploaded':
      return { ...photo, status: 'uploaded', serverId: outcome.serverId, error: null }
    case 'gone':
      // The user deleted it from the cloud, from another place. What is on the phone stays.
      return markCloudDeleted(photo)
    case 'rejected':
      return { ...photo, status: 'rejected', error: outcome.message }
    case 'retry': {
      const attempts = photo.attempts + 1
      return { ...photo, attempts, nextAttemptAt: now + backoffMs(attempts), error: outcome.message }
    }
  }
}
