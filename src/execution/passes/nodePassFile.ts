/*
 * Keeps the queue of passes on the phone as JSON, together with the id of the user it belongs to.
 * Loading checks the value field by field, and a single bad field discards the whole snapshot.
 * What passes is completed with defaults and then sorted anew into pending, parked and refused
 * passes before anyone sees it. Saving writes the latest version number beside the queue.
 */
import { jsonFile } from '@/platform/storage/jsonFile'
import { fieldsOf, isFields, listOf } from '@/server/readers'
import { recordForms } from '@/server/storedRecords'
import {
  EMPTY_NODE_PASS_QUEUE,
  type NodePassQueue,
  type ParkedNodePassGroup,
  type PendingNodePass,
} from './nodePassQueue'

const forms = recordForms(1)
/** @public */
export const NODE_PASS_QUEUE_SNAPSHOT_VERSION = forms.latest

export interface NodePassQueueSnapshot {
  userId: string
  queue: NodePassQueue
}

const isText = (value: unknown): value is string => typeof value === 'string'
/**
 * typeof alone would let NaN and Infinity through.
 */
const isNumber = (value: unknown): value is number => typeof value === 'number' && Number.isFinite(value)
/**
 * A missing key is undefined, not null, and fails: a field checked with this has to be present.
 */
const orNull = (is: (value: unknown) => boolean) => (value: unknown) => value === null || is(value)

function isPass(value: unknown): value is PendingNodePass {
  const pass = fieldsOf(value)
  const numbers = [pass.roadbookItemId, pass.seqNo, pass.passDeviceTime, pass.lat, pass.lng]
  return (
    numbers.every(isNumber) &&
    orNull(isText)(pass.waypointType) &&
    [pass.accuracyM, pass.distanceM].every(orNull(isNumber)) &&
    isText(pass.matchSource) &&
    isText(pass.clientCreatedAt)
  )
}

const isPassList = (value: unknown): value is PendingNodePass[] => Array.isArray(value) && value.every(isPass)

/**
 * The first pass over the groups proves that each is a record; only then can the second one take
 * `pending` out of it.
 */
const isGroupList = (value: unknown): value is ParkedNodePassGroup[] =>
  Array.isArray(value) &&
  value.every((group) => isFields(group) && isText(group.trackId) && isText(group.roadbookVersionId)) &&
  value.every(({ pending }) => isPassList(pending))

function readSnapshot(value: unknown): NodePassQueueSnapshot | null {
  const { userId, queue } = fieldsOf(forms.read(value))
  if (!isText(userId) || !isFields(queue)) return null
  // The defaults apply only to absent keys. A `parked` of null is still turned away below.
  const { trackId, roadbookVersionId, pending, parked = [], refused = [], settledItemIds } = queue
  const isBound = isText(trackId) && isText(roadbookVersionId)
  // Pending passes need both ids, since a flush skips a list without them and they would never
  // leave.
  const isValid =
    isPassList(pending) &&
    (pending.length === 0 || isBound) &&
    [trackId, roadbookVersionId, queue.lastError].every(orNull(isText)) &&
    listOf(settledItemIds).every(isNumber) &&
    Array.isArray(settledItemIds) &&
    isGroupList(parked) &&
    isGroupList(refused) &&
    orNull(isNumber)(queue.lastSyncedAt)
  if (!isValid) return null
  return { userId, queue: reviveTrackMissingBlocks({ ...EMPTY_NODE_PASS_QUEUE, ...queue, parked, refused }) }
}

/**
 * Without a reason and without a time a list counts as due at once.
 */
const OPEN = { blockedReason: null, failureCount: 0, nextRetryAt: null }

/**
 * Earlier versions of the app held a whole run back after a refusal. Where only its track was unknown it is sent again;
 * what was refused for good joins the rest of that.
 * @public
 */
export function reviveTrackMissingBlocks(queue: NodePassQueue): NodePassQueue {
  const { blockedReason } = queue
  const isUnknownTrack = (reason: string | null) => /track not found/i.test(reason ?? '')
  // Final means a reason but no time for another try. A group refused with nextRetryAt null moves
  // to `refused`; with nextRetryAt 5000 it stays parked, because applyUploadFailure sets a time
  // with each refusal.
  const isFinal = (list: Pick<ParkedNodePassGroup, 'blockedReason' | 'nextRetryAt'>) =>
    Boolean(list.blockedReason) && !isUnknownTrack(list.blockedReason) && (list.nextRetryAt ?? null) === null
  const { trackId, roadbookVersionId, eventId = null, stageId = null, pending } = queue
  const current =
    isFinal(queue) && trackId && roadbookVersionId && pending.length > 0
      ? [{ trackId, roadbookVersionId, eventId, stageId, blockedReason, pending }]
      : []
  // The later spreads override the queue's own fields. `pending` is emptied only when its passes
  // move to `refused`, so that none is in both lists, and the block is lifted so that new passes
  // of the same run can go out.
  return {
    ...queue,
    ...(current.length > 0 && { pending: [] }),
    ...((isFinal(queue) || isUnknownTrack(blockedReason)) && OPEN),
    parked: queue.parked
      .filter((group) => !isFinal(group))
      .map((group) => (isUnknownTrack(group.blockedReason) ? { ...group, ...OPEN } : group)),
    refused: [...queue.refused, ...current, ...queue.parked.filter(isFinal)],
  }
}

const file = jsonFile('ranvik-node-pass-queue.json', readSnapshot, { hasLog: true })

export const loadNodePassQueueSnapshot = (): Promise<NodePassQueueSnapshot | null> => file.load()

/** Rejects when it could not be written. */
export const saveNodePassQueue = (userId: string, queue: NodePassQueue): Promise<void> =>
  file.saveText(() => JSON.stringify({ version: NODE_PASS_QUEUE_SNAPSHOT_VERSION, userId, queue }))
