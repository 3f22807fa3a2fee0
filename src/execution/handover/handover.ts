import { orSilence } from '@/capture/oneSilence'
import type { RoadbookItem } from '@/events/roadbook/roadbookDocument'
import { apiRequest, NetworkRequestError, readError } from '@/server/apiRequest'
import { isUnjudged } from '@/server/meaning'
import { fieldsOf, isFields, numberOrNull, textOrNull } from '@/server/readers'

// A driver whose phone dies in the middle of a stage goes on with another one.

/** The driver stands in the start queue and waits for the check behind it. On the way only the points wait. */
const QUEUE_TIMEOUT_MS = 4000

/** Rejects like a missing network when the answer takes longer. */
export const inQueueTime = <T>(answer: Promise<T>): Promise<T> =>
  Promise.race([
    answer,
    new Promise<never>((_, late) => setTimeout(() => late(new NetworkRequestError()), QUEUE_TIMEOUT_MS)),
  ])

/**
 * Null when there is none. Rejects when the server doesn't say: with a network error when nobody knows, for a fresh start
 * would then tear the driver's run in two.
 */
export async function fetchHandoverCandidate(run: {
  accessToken: string
  eventId: string
  stageId: string
  deviceId: string
  isDriven: boolean
}) {
  const path = [run.eventId, 'stages', run.stageId, 'handover'].map(encodeURIComponent).join('/')
  const query = new URLSearchParams({ device_id: run.deviceId })
  const request = { token: run.accessToken, ...(!run.isDriven && { timeoutMs: QUEUE_TIMEOUT_MS }) }
  const answer = await orSilence(() => apiRequest(`/api/v1/mobile/events/${path}?${query}`, request))
  if (isUnjudged(answer)) throw new NetworkRequestError(answer.detail ?? undefined)
  if (!answer.ok) throw readError(answer, '查不到另一台设备。')
  const { candidate } = fieldsOf(answer.json)
  const trackId = isFields(candidate) ? textOrNull(candidate.track_id) : null
  if (!isFields(candidate) || !trackId) return null
  return {
    trackId,
    deviceId: textOrNull(candidate.device_id) ?? '—',
    lastUploadAt: textOrNull(candidate.last_upload_at),
    passedCount: numberOrNull(candidate.passed_count) ?? 0,
    /** The number of the furthest box that was passed. */
    lastSeqNo: numberOrNull(candidate.last_seq_no),
    roadbookVersionId: textOrNull(candidate.roadbook_version_id),
  }
}

/** An unfinished run of the stage on another phone. */
export type HandoverCandidate = NonNullable<Awaited<ReturnType<typeof fetchHandoverCandidate>>>

/** Both phones have to drive by the same boxes. */
export const canContinue = ({ roadbookVersionId }: HandoverCandidate, cachedVersionId: string): boolean =>
  !roadbookVersionId || roadbookVersionId === cachedVersionId

export const VERSIONS_DIFFER = '两台设备的路书版本不一样，不能接着跑，请联系组织方。'
/** The driver may start all the same, as a run of its own. */
export const BEGIN_APART = '用这台重新开始'

export interface ResumePoint {
  /** The passed boxes in roadbook order. */
  marks: { itemId: string; index: number }[]
  /** Where the furthest of them lies. */
  distanceM: number
}

export function resumePointFromPasses(
  items: readonly Pick<RoadbookItem, 'id' | 'distanceM'>[],
  passedItemIds: readonly string[],
): ResumePoint {
  const passed = new Set(passedItemIds)
  const reached = items.flatMap(({ id, distanceM }, index) =>
    id != null && passed.has(String(id)) ? [{ itemId: String(id), index, distanceM }] : [],
  )
  return {
    marks: reached.map(({ itemId, index }) => ({ itemId, index })),
    distanceM: Math.max(0, ...reached.map(({ distanceM }) => numberOrNull(distanceM) ?? 0)),
  }
}
