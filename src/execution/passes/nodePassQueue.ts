import type { PendingNodePass, VaultNodePassGroup } from '@/capture/vault/offlineVault'

// The validated waypoints that the server doesn't have yet. Each change makes a new record; what changes nothing
// gives the same one back.

export type { PendingNodePass }

/** A track with the roadbook version that was driven on it: what passes belong to. */
export interface PassList {
  trackId: string
  roadbookVersionId: string
}

/** `blockedReason` says why the server doesn't take the passes. Those that are parked are tried again all the same. */
export interface ParkedNodePassGroup extends VaultNodePassGroup {
  failureCount?: number
  nextRetryAt?: number | null
}

export const EMPTY_NODE_PASS_QUEUE = {
  /** The run that `pending` belongs to. */
  trackId: null as string | null,
  roadbookVersionId: null as string | null,
  pending: [] as PendingNodePass[],
  /** Passes of earlier runs, oldest first. */
  parked: [] as ParkedNodePassGroup[],
  /** Refused for good: kept and shown, not sent again. */
  refused: [] as ParkedNodePassGroup[],
  /** What the server acknowledged of this run. */
  settledItemIds: [] as number[],
  lastError: null as string | null,
  lastSyncedAt: null as number | null,
  failureCount: 0,
  nextRetryAt: null as number | null,
  /** As in a parked group. */
  blockedReason: null as string | null,
}

export type NodePassQueue = typeof EMPTY_NODE_PASS_QUEUE & Partial<Pick<VaultNodePassGroup, 'eventId' | 'stageId'>>

/** @public */
export const NODE_PASS_BATCH_LIMIT = 500

const RETRY_DELAYS_MS = [10_000, 30_000, 120_000, 300_000, 900_000]

/** @public */
export const nodePassRetryDelayMs = (failureCount: number): number =>
  RETRY_DELAYS_MS[Math.min(Math.max(1, failureCount), RETRY_DELAYS_MS.length) - 1] ?? 0

/** A queue that belongs to no run yet names none. */
type ListName = Pick<NodePassQueue, 'trackId' | 'roadbookVersionId'>

const isOfList = (list: ListName) => (other: ListName) =>
  other.trackId === list.trackId && other.roadbookVersionId === list.roadbookVersionId

const holds = (passes: readonly PendingNodePass[], itemId: number) =>
  passes.some(({ roadbookItemId }) => roadbookItemId === itemId)

export function enqueueNodePass(queue: NodePassQueue, pass: PendingNodePass): NodePassQueue {
  const { roadbookItemId: id } = pass
  const refused = queue.refused.some((group) => isOfList(group)(queue) && holds(group.pending, id))
  if (refused || queue.settledItemIds.includes(id) || holds(queue.pending, id)) return queue
  return { ...queue, pending: [...queue.pending, pass] }
}

/** The current run first, then the earlier ones, oldest first. */
export const listsOf = (queue: NodePassQueue) => [queue, ...queue.parked]

export const countPasses = (lists: readonly Pick<NodePassQueue, 'pending'>[]): number =>
  lists.reduce((sum, { pending }) => sum + pending.length, 0)

/** The passes that go out next. */
export const takeBatch = ({ pending }: Pick<NodePassQueue, 'pending'>): PendingNodePass[] =>
  pending.slice(0, NODE_PASS_BATCH_LIMIT)

function withoutPasses(queue: NodePassQueue, list: ListName, itemIds: ReadonlySet<number>): NodePassQueue {
  const source = listsOf(queue).find(isOfList(list))
  const left = source?.pending.filter(({ roadbookItemId }) => !itemIds.has(roadbookItemId)) ?? []
  return isOfList(list)(queue)
    ? { ...queue, pending: left }
    : updateParkedNodePasses(queue, list.trackId, list.roadbookVersionId, left)
}

export interface NodePassResult {
  roadbookItemId: number
  status: string
  reason?: string | null
}

/**
 * Applies an answer to the list that was sent, wherever it is by now. What it doesn't name stays; what it refuses is
 * set aside.
 */
export function applyUploadResult(
  queue: NodePassQueue,
  results: readonly NodePassResult[],
  now: number,
  list: ListName = queue,
): NodePassQueue {
  const refused = results.filter(({ status }) => status === 'rejected')
  const settled = results.filter(({ status }) => status !== 'rejected').map(({ roadbookItemId }) => roadbookItemId)
  const kept = refused.reduce(
    (filled, { roadbookItemId, reason }) => refusePasses(filled, list, [roadbookItemId], reason ?? null),
    withoutPasses(queue, list, new Set(settled)),
  )
  if (!isOfList(list)(queue)) {
    return { ...kept, parked: kept.parked.map((one) => (isOfList(list)(one) ? { ...one, blockedReason: null } : one)) }
  }
  return {
    ...kept,
    settledItemIds: [...new Set([...queue.settledItemIds, ...settled])],
    lastError: refused.length > 0 ? `${refused.length} 条节点记录被服务端拒绝` : null,
    lastSyncedAt: now,
    failureCount: 0,
    nextRetryAt: null,
    blockedReason: null,
  }
}

/** Moves passes to those that are not sent again. */
export function refusePasses(
  queue: NodePassQueue,
  list: ListName,
  itemIds: readonly number[],
  reason: string | null,
): NodePassQueue {
  const ids = new Set(itemIds)
  const source = listsOf(queue).find(isOfList(list))
  const moved = source?.pending.filter(({ roadbookItemId }) => ids.has(roadbookItemId)) ?? []
  const { trackId, roadbookVersionId } = list
  if (moved.length === 0 || !trackId || !roadbookVersionId) return queue
  const refused = addToGroup(queue.refused, {
    trackId,
    roadbookVersionId,
    eventId: source?.eventId ?? null,
    stageId: source?.stageId ?? null,
    blockedReason: queue.refused.find(isOfList(list))?.blockedReason ?? reason,
    pending: moved,
  })
  return { ...withoutPasses(queue, list, ids), refused }
}

/**
 * The list waits, the longer the more often that has happened. A refusal is shown, but tried again all the same: who was
 * struck off by mistake is let in again, and those waypoints count.
 */
export function applyUploadFailure(
  queue: NodePassQueue,
  message: string,
  { permanent, now }: { permanent: boolean; now: number },
  list: ListName = queue,
): NodePassQueue {
  const refusal = permanent ? message : null
  if (!isOfList(list)(queue)) return deferParkedGroup(queue, list.trackId, list.roadbookVersionId, now, refusal)
  return { ...queue, lastError: message, ...putOff(queue, now, refusal) }
}

function putOff(
  list: Pick<ParkedNodePassGroup, 'failureCount' | 'blockedReason'>,
  now: number,
  refusal: string | null,
) {
  const failureCount = (list.failureCount ?? 0) + 1
  const nextRetryAt = now + nodePassRetryDelayMs(failureCount)
  return { failureCount, nextRetryAt, blockedReason: refusal ?? list.blockedReason }
}

/** @public */
export function deferParkedGroup(
  queue: NodePassQueue,
  trackId: string | null,
  roadbookVersionId: string | null,
  now: number,
  refusal: string | null = null,
): NodePassQueue {
  const isMeant = isOfList({ trackId, roadbookVersionId })
  const parked = queue.parked.map((group) => (isMeant(group) ? { ...group, ...putOff(group, now, refusal) } : group))
  return { ...queue, parked }
}

/** @public */
export const updateParkedNodePasses = (
  queue: NodePassQueue,
  trackId: string | null,
  roadbookVersionId: string | null,
  pending: PendingNodePass[],
): NodePassQueue => ({
  ...queue,
  parked: queue.parked
    .map((group) => (isOfList({ trackId, roadbookVersionId })(group) ? { ...group, pending } : group))
    .filter((group) => group.pending.length > 0),
})

const LONGEST_DELAY_MS = RETRY_DELAYS_MS.at(-1) ?? 0

type Delayed = Pick<ParkedNodePassGroup, 'blockedReason' | 'nextRetryAt'>

/** What is refused without a time for the next try stays so. A time further away than any delay is of a wrong clock. */
const isDue = ({ blockedReason, nextRetryAt = null }: Delayed, now: number) =>
  nextRetryAt === null ? !blockedReason : now >= nextRetryAt || nextRetryAt - now > LONGEST_DELAY_MS

/** @public */
export const canFlushNodePasses = (queue: Delayed, now: number): boolean => isDue(queue, now)
export const canFlushParkedGroup = (group: Delayed, now: number): boolean => isDue(group, now)

/** The next try is at once. */
const AT_ONCE = 0

/** For a driver who comes back to the app: earlier runs are tried at once. */
export const withoutParkedDelays = (queue: NodePassQueue): NodePassQueue =>
  queue.parked.some(({ nextRetryAt }) => nextRetryAt)
    ? { ...queue, parked: queue.parked.map((group) => ({ ...group, nextRetryAt: AT_ONCE })) }
    : queue

/** For a network that has come back, or a driver who asks: nothing waits for its time any more. */
export const withoutDelays = (queue: NodePassQueue): NodePassQueue =>
  withoutParkedDelays(queue.nextRetryAt ? { ...queue, nextRetryAt: AT_ONCE } : queue)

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
  const { eventId = null, stageId = null } = queue
  const group = { trackId, roadbookVersionId, eventId, stageId, blockedReason: null, pending }
  return { ...queue, parked: addToGroup(parked, group) }
}

/** Puts the passes behind those that the groups have of the same run. */
function addToGroup(groups: readonly ParkedNodePassGroup[], added: ParkedNodePassGroup): ParkedNodePassGroup[] {
  const known = groups.find(isOfList(added))
  if (!known) return [...groups, added]
  const { eventId, stageId, pending } = known
  const named = { eventId: eventId ?? added.eventId, stageId: stageId ?? added.stageId }
  const filled = { ...added, ...named, pending: [...pending, ...added.pending] }
  return groups.map((group) => (group === known ? filled : group))
}

/** For the driver, as long as the server refuses something; null when it doesn't. */
export function describeBlockedNodePasses(
  queue: Pick<NodePassQueue, 'refused' | 'parked' | 'pending' | 'blockedReason'>,
): string | null {
  const blocked = [queue, ...queue.parked].filter(({ blockedReason }) => blockedReason)
  const groups = [...blocked, ...queue.refused].filter(({ pending }) => pending.length > 0)
  const count = countPasses(groups)
  const reason = groups.find(({ blockedReason }) => blockedReason)?.blockedReason ?? '未知原因'
  return count > 0 ? `有 ${count} 条过点记录未能上传（${reason}），请联系赛会` : null
}
