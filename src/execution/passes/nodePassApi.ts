/*
 * Sends passes to the server in batches and asks it which ones it already holds, over one path per
 * track. The two directions fail differently: an upload throws, so that the flush can tell a
 * refusal with a status from an answer that says nothing, while the read turns each failure into
 * null. What comes back is checked entry by entry before the queue acts on it.
 */
import { orSilence } from '@/capture/oneSilence'
import { apiRequest } from '@/server/apiRequest'
import { isNotFound, isUnjudged } from '@/server/meaning'
import { fieldsOf, listOf, numberOrNull, textOrNull } from '@/server/readers'
import type { PassList, PendingNodePass } from './nodePassQueue'

/** For a whole batch on a slow network. */
const UPLOAD_TIMEOUT_MS = 30_000

const FAILED = '节点记录上传失败。'

/** A refusal by the server. */
export class NodePassUploadError extends Error {
  override name = 'NodePassUploadError'

  constructor(
    message: string,
    readonly status: number,
  ) {
    super(message)
  }

  get trackMissing(): boolean {
    return isNotFound(this)
  }

  /** The server won't have it. */
  get permanent(): boolean {
    // A missing track is left out because it can be created again, after which the same passes may
    // be accepted.
    return !this.trackMissing && !isUnjudged(this)
  }
}

const pathOf = (trackId: string) => `/api/v1/mobile/tracks/${encodeURIComponent(trackId)}/roadbook-node-passes`

const wirePass = (pass: PendingNodePass) => ({
  roadbook_item_id: pass.roadbookItemId,
  seq_no: pass.seqNo,
  waypoint_type: pass.waypointType,
  pass_device_time: pass.passDeviceTime,
  lat: pass.lat,
  lng: pass.lng,
  accuracy_m: pass.accuracyM,
  distance_m: pass.distanceM,
  match_source: pass.matchSource,
  client_created_at: pass.clientCreatedAt,
})

export async function uploadNodePasses(batch: PassList & { accessToken: string; passes: readonly PendingNodePass[] }) {
  const request = {
    method: 'POST',
    token: batch.accessToken,
    timeoutMs: UPLOAD_TIMEOUT_MS,
    body: { roadbook_version_id: batch.roadbookVersionId, passes: batch.passes.map(wirePass) },
  } as const
  const answer = await orSilence(() => apiRequest(pathOf(batch.trackId), request))
  if (!answer.ok) throw new NodePassUploadError(answer.detail ?? FAILED, answer.status)
  const { accepted, duplicate, rejected, results } = fieldsOf(answer.json)
  // applyUploadResult settles an id under any status but 'rejected', and a settled id is not
  // queued again. An id that was not in this batch must therefore not get through.
  const sent = new Set(batch.passes.map(({ roadbookItemId }) => roadbookItemId))
  // An entry that can't be read is dropped, not guessed at: its pass stays pending and goes out
  // again with a later batch.
  const read = listOf(results).flatMap((entry) => {
    const { roadbook_item_id: id, status, reason } = fieldsOf(entry)
    return typeof id === 'number' && sent.has(id) && typeof status === 'string'
      ? [{ roadbookItemId: id, status, reason: textOrNull(reason) }]
      : []
  })
  // Without a word about any of them nothing is known, and asking again at once would go on for ever.
  if (read.length === 0) throw new Error(FAILED)
  return {
    accepted: numberOrNull(accepted) ?? 0,
    duplicate: numberOrNull(duplicate) ?? 0,
    rejected: numberOrNull(rejected) ?? 0,
    results: read,
  }
}

/** @public */
export type NodePassUploadResult = Awaited<ReturnType<typeof uploadNodePasses>>

/** The ids of the boxes that the server holds as passed on a track; null when that can't be told. */
export async function fetchServerNodePasses(track: {
  accessToken: string
  trackId: string
  roadbookVersionId?: string | null
}): Promise<string[] | null> {
  try {
    const answer = await apiRequest(pathOf(track.trackId), { token: track.accessToken })
    const { passes, roadbook_version_id: version } = fieldsOf(answer.json)
    if (!answer.ok || !Array.isArray(passes)) return null
    // Versions are compared only when both sides name one. An empty list of passes is a real
    // answer, none passed, and differs from null.
    if (track.roadbookVersionId && version && version !== track.roadbookVersionId) return null
    return passes.flatMap((pass) => {
      const { roadbook_item_id: id } = fieldsOf(pass)
      return typeof id === 'number' || typeof id === 'string' ? [String(id)] : []
    })
  } catch {
    return null
  }
}
