import type { PendingNodePass } from '@/capture/vault/offlineVault'

// The validated waypoints that the server doesn't have yet. Each change makes a new record; what changes nothing
// gives the same one back.

export type { PendingNodePass }

/** A track with the roadbook version that was driven on it: what passes belong to. */
export interface PassList {
  trackId: string
  roadbookVersionId: string
}

export interface ParkedNodePassGroup extends PassList {
  eventId: string | null
  stageId: string | null
  /** Why the server takes them no more. */
  blockedReason: string | null
  pending: PendingNodePass[]
  failureCount?: number
  nextRetryAt?: number | null
}

export interface NodePassQueue {
  /** The run that `pending` belongs to. */
  trackId: string | null
  roadbookVersionId: string | null
  eventId?: string | null
  stageId?: string | null
  pending: PendingNodePass[]
  /** Of earlier runs, oldest first. */
  parked: ParkedNodePassGroup[]
  /** Refused for good: kept and shown, not sent again. */
  refused: ParkedNodePassGroup[]
  /** What the server acknowledged of this run. */
  settledItemIds: number[]
  lastError: string | null
  lastSyncedAt: number | null
  failureCount: number
  nextRetryAt: number | null
}

export const EMPTY_NODE_PASS_QUEUE: NodePassQueue = {
  trackId: null,
  roadbookVersionId: null,
  pending: [],
  parked: [],
  refused: [],
  settledItemIds: [],
  lastError: null,
  lastSyncedAt: null,
  failureCount: 0,
  nextRetryAt: null,
}

export const NODE_PASS_BATCH_LIMIT = 500

const RETRY_DELAYS_MS = [10_000, 30_000, 120_000, 300_000, 900_000]

export const nodePassRetryDelayMs = (failureCount: number): number =>
  RETRY_DELAYS_MS[Math.min(Math.max(1, failureCount), RETRY_DELAYS_MS.length) - 1] ?? 0

export const isOfList = (list: PassList) => (other: { trackId: string | null; roadbookVersionId: string | null }) =>
  other.trackId === list.trackId && other.roadbookVersionId === list.roadbookVersionId

const holds = (passes: readonly PendingNodePass[], itemId: number) =>
  passes.some(({ roadbookItemId }) => roadbookItemId === itemId)

export function enqueueNodePass(queue: NodePassQueue, pass: PendingNodePass): NodePassQueue {
  const { roadbookItemId: id } = pass
  const refused = queue.refused.some((group) => isOfList(group)(queue) && holds(group.pending, id))
  if (refused || queue.settledItemIds.includes(id) || holds(queue.pending, id)) return queue
  return { ...queue, pending: [...queue.pending, pass] }
}

/** The passes that go out next. */
export const takeBatch = ({ pending }: Pick<NodePassQueue, 'pending'>): PendingNodePass[] =>
  pending.slice(0, NODE_PASS_BATCH_LIMIT)

/** What waits of a run, whether it is still the current one or not. */
export const pendingOf = (queue: NodePassQueue, list: PassList): PendingNodePass[] =>
  isOfList(list)(queue) ? queue.pending : (queue.parked.find(isOfList(list))?.pending ?? [])

function withoutPasses(queue: NodePassQueue, list: PassList, itemIds: ReadonlySet<number>): NodePassQueue {
  const left = pendingOf(queue, list).filter(({ roadbookItemId }) => !itemIds.has(roadbookItemId))
  return isOfList(list)(queue) ? { ...queue, pending: left } : updateParkedNodePasses(queue, list, left)
}

export interface NodePassResult {
  roadbookItemId: number
  status: string
  reason: string | null
}

/**
 * Applies an answer to the list that was sent, wherever it is by now. What it doesn't name stays; what it refuses is
 * set aside.
 */
export function applyUploadResult(
  queue: NodePassQueue,
  list: PassList,
  results: readonly NodePassResult[],
  now: number,
): NodePassQueue {
  const refused = results.filter(({ status }) => status === 'rejected')
  const settled = results.filter(({ status }) => status !== 'rejected').map(({ roadbookItemId }) => roadbookItemId)
  const kept = refused.reduce(
    (filled, { roadbookItemId, reason }) => refusePasses(filled, list, [roadbookItemId], reason),
    withoutPasses(queue, list, new Set(settled)),
  )
  if (!isOfList(list)(queue)) return kept
  return {
    ...kept,
    settledItemIds: [...new Set([...queue.settledItemIds, ...settled])],
    lastError: refused.length > 0 ? `${refused.length} 条节点记录被服务端拒绝` : null,
    lastSyncedAt: now,
    failureCount: 0,
    nextRetryAt: null,
  }
}

/** Moves passes to those that are not sent again. */
export function refusePasses(
  queue: NodePassQueue,
  list: PassList,
  itemIds: readonly number[],
  reason: string | null,
): NodePassQueue {
  const ids = new Set(itemIds)
  const moved = pendingOf(queue, list).filter(({ roadbookItemId }) => ids.has(roadbookItemId))
  if (moved.length === 0) return queue
  const source = isOfList(list)(queue) ? queue : queue.parked.find(isOfList(list))
  const group = queue.refused.find(isOfList(list))
  const filled: ParkedNodePassGroup = {
    trackId: list.trackId,
    roadbookVersionId: list.roadbookVersionId,
    eventId: source?.eventId ?? null,
    stageId: source?.stageId ?? null,
    blockedReason: group?.blockedReason ?? reason,
    pending: [...(group?.pending ?? []), ...moved],
  }
  const refused = group ? queue.refused.map((one) => (one === group ? filled : one)) : [...queue.refused, filled]
  return { ...withoutPasses(queue, list, ids), refused }
}

/** The list waits, the longer the more often that has happened. */
export function applyUploadFailure(queue: NodePassQueue, list: PassList, message: string, now: number): NodePassQueue {
  if (!isOfList(list)(queue)) return deferParkedGroup(queue, list, now)
  const failureCount = queue.failureCount + 1
  return { ...queue, failureCount, lastError: message, nextRetryAt: now + nodePassRetryDelayMs(failureCount) }
}

export function deferParkedGroup(queue: NodePassQueue, list: PassList, now: number): NodePassQueue {
  const parked = queue.parked.map((group) => {
    if (!isOfList(list)(group)) return group
    const failureCount = (group.failureCount ?? 0) + 1
    return { ...group, failureCount, nextRetryAt: now + nodePassRetryDelayMs(failureCount) }
  })
  return { ...queue, parked }
}

export const updateParkedNodePasses = (
  queue: NodePassQueue,
  list: PassList,
  pending: PendingNodePass[],
): NodePassQueue => ({
  ...queue,
  parked: queue.parked
    .map((group) => (isOfList(list)(group) ? { ...group, pending } : group))
    .filter((group) => group.pending.length > 0),
})

const LONGEST_DELAY_MS = RETRY_DELAYS_MS.at(-1) ?? 0

/** A time further away than any delay comes from a clock that was wrong. */
const isDue = (nextRetryAt: number | null | undefined, now: number) =>
  !nextRetryAt || now >= nextRetryAt || nextRetryAt - now > LONGEST_DELAY_MS

export const canFlushNodePasses = (queue: Pick<NodePassQueue, 'nextRetryAt'>, now: number): boolean =>
  isDue(queue.nextRetryAt, now)

export const canFlushParkedGroup = (group: ParkedNodePassGroup, now: number): boolean =>
  !group.blockedReason && isDue(group.nextRetryAt, now)

/** For a driver who comes back to the app: earlier runs are tried at once. */
export const withoutParkedDelays = (queue: NodePassQueue): NodePassQueue =>
  queue.parked.some(({ nextRetryAt }) => nextRetryAt)
    ? { ...queue, parked: queue.parked.map((group) => ({ ...group, nextRetryAt: null })) }
    : queue

/** For a network that has come back, or a driver who asks: nothing waits for its time any more. */
export const withoutDelays = (queue: NodePassQueue): NodePassQueue =>
  withoutParkedDelays(queue.nextRetryAt ? { ...queue, nextRetryAt: null } : queue)

interface RunBinding extends PassList {
  eventId?: string | null
  stageId?: string | null
}

/** Makes the queue that of another run; what the one before has unsent is parked. */
export function bindQueueToTrack(queue: NodePassQueue, binding: RunBinding): NodePassQueue {
  const { trackId, roadbookVersionId, eventId = null, stageId = null } = binding
  if (isOfList(binding)(queue)) {
    const isNamed = queue.eventId || queue.stageId || !(eventId || stageId)
    return isNamed ? queue : { ...queue, eventId, stageId }
  }
  const { parked, refused } = parkPending(queue)
  return { ...EMPTY_NODE_PASS_QUEUE, parked, refused, trackId, roadbookVersionId, eventId, stageId }
}

function parkPending(queue: NodePassQueue): NodePassQueue {
  const { trackId, roadbookVersionId, pending, parked } = queue
  if (!trackId || !roadbookVersionId || pending.length === 0) return queue
  const group = parked.find(isOfList({ trackId, roadbookVersionId }))
  const filled: ParkedNodePassGroup = {
    trackId,
    roadbookVersionId,
    eventId: group?.eventId ?? queue.eventId ?? null,
    stageId: group?.stageId ?? queue.stageId ?? null,
    blockedReason: null,
    pending: [...(group?.pending ?? []), ...pending],
  }
  return { ...queue, parked: group ? parked.map((one) => (one === group ? filled : one)) : [...parked, filled] }
}

/** For the driver, as long as the server refuses something; null when it doesn't. */
export function describeBlockedNodePasses({ refused }: Pick<NodePassQueue, 'refused'>): string | null {
  const count = refused.reduce((sum, { pending }) => sum + pending.length, 0)
  const reason = refused.find(({ blockedReason }) => blockedReason)?.blockedReason ?? '未知原因'
  return count > 0 ? `有 ${count} 条过点记录未能上传（${reason}），请联系赛会` : null
}
