import { findParked } from '@/capture/parked/parkedList'
import { renameTrack, takeAlong, trackBeganAt } from '@/capture/track/runTrack'
import { readStoredData } from '@/capture/track/storage/restore'
import { runOfLiveTrack } from '@/capture/track/trackBinding'
import { continuedTrackId } from '@/capture/track/trackContext'
import { collectNodePassGroups } from '@/capture/vault/offlineVault'
import { notBefore, now } from '@/platform/clock'
import {
  createInitialExecutionState,
  type ExecutionState,
  isExecutionActive,
  shouldKeepCollecting,
} from '../executionState'
import { INITIAL_ODOMETER } from '../odometer'
import { loadNodePassQueueSnapshot } from '../passes/nodePassFile'
import { bindQueueToTrack, EMPTY_NODE_PASS_QUEUE, type NodePassQueue } from '../passes/nodePassQueue'
import { clearExecutionSnapshot, type ExecutionSnapshot, loadExecutionSnapshot } from './executionSnapshot'
import { leaveRunBehind, persist, saveUnsavedRun } from './persistence'
import { isCheckOver, validateRestoredExecution } from './resumeRules'
import { type RunState, runState } from './runState'

const FINISH_INTERRUPTED = '赛段已结束，数据待补传：结束赛段时 App 被关闭，还没有传完。联网后自动上传。'

export interface Hydration {
  currentUserId: string
  /** The version and checksum of the selected stage's roadbook on the phone. */
  cachedRoadbookVersionId: string | null
  cachedRoadbookChecksum: string | null
}

let current: { userId: string; done: Promise<void> } | null = null

/**
 * Brings back what the user's last run of the app has left. Once for each user: after that the memory knows better, and
 * another stage that is looked at must not disturb the one that is driven.
 */
export function hydrate(by: Hydration): Promise<void> {
  if (current?.userId !== by.currentUserId) {
    const own = { userId: by.currentUserId, done: Promise.resolve() }
    current = own
    own.done = bringIn(by, () => current === own)
  }
  return current.done
}

async function bringIn(by: Hydration, isCurrent: () => boolean): Promise<void> {
  await saveUnsavedRun()
  const [snapshot, stored] = await Promise.all([loadExecutionSnapshot(), loadNodePassQueueSnapshot()])
  if (!isCurrent()) return

  const userId = by.currentUserId
  const { nodePassQueueUserId: holder, nodePassQueue: held } = runState.getState()
  if (stored && stored.userId !== userId) await leaveRunBehind(stored.userId, groupsOf(stored.queue))
  // The memory may hold what could not be written.
  if (holder && holder !== userId) await leaveRunBehind(holder, groupsOf(held))
  if (!isCurrent()) return

  const restored = restoredRun(snapshot, by)
  await readStoredData()
  const run = { ...restored, execution: matchTrack(restored.execution) }
  // The run is gone for good: a later start of the app must not find it fitting.
  if (run.restoreRejectedReason) await clearExecutionSnapshot().catch(() => {})
  if (!isCurrent()) return
  const saved = stored?.userId === userId ? stored.queue : EMPTY_NODE_PASS_QUEUE
  const isOfRun = saved.trackId === restored.execution.context?.trackId
  const queue = isOfRun ? { ...saved, trackId: run.execution.context?.trackId ?? null } : saved
  runState.setState({ nodePassQueueUserId: userId, isHydrated: true, ...run, ...matched(run.execution, queue) })
  // The vault has the other user's passes: they must not come back from the queue as well.
  if (stored && stored.userId !== userId) persist('queue')
  // This has to be stored before another roadbook can take the place of the one that is gone.
  if (run.execution.hasLostRoadbook) persist('run')
}

/**
 * The run and its track go by another id since they have parted from an earlier one, and only one of them was saved: the
 * later id holds, since the earlier track may have ended.
 */
function matchTrack(execution: ExecutionState): ExecutionState {
  const { status, context } = execution
  const track = runOfLiveTrack()
  if (!track || !context || !shouldKeepCollecting(status) || track.trackId === context.trackId) return execution
  const isSame = track.stageId === context.stageId && track.roadbookVersionId === context.roadbookVersionId
  const isLeft = findParked(context.trackId) !== undefined
  if (!isSame || (isLeft && continuedTrackId() === null)) return execution
  if (isLeft || isLater(track.trackId, context.trackId)) {
    takeAlong(context.trackId, track.trackId)
    return { ...execution, context: { ...context, trackId: track.trackId } }
  }
  renameTrack(context.trackId, continuedTrackId())
  return execution
}

const isLater = (trackId: string, other: string) => trackBeganAt(trackId) > trackBeganAt(other)

/**
 * A run and the queue of its waypoints. They come from two files, and after a power cut perhaps from before and after a
 * change to another run, or a waypoint.
 */
function matched(execution: ExecutionState, stored: NodePassQueue): Pick<RunState, 'execution' | 'nodePassQueue'> {
  const { context, passedItemIds, status } = execution
  if (!context) return { execution, nodePassQueue: stored }
  const { trackId, stageId, roadbookVersionId } = stored
  const isOfStage = stageId === context.stageId && roadbookVersionId === context.roadbookVersionId
  // The queue was saved after the run had got another track, and the run itself wasn't.
  const isAhead = trackId !== null && isLater(trackId, context.trackId)
  const isOfRun = shouldKeepCollecting(status) && isOfStage && isAhead
  const nodePassQueue = bindQueueToTrack(isOfRun ? { ...stored, trackId: context.trackId } : stored, context)
  const queued = [...nodePassQueue.settledItemIds, ...nodePassQueue.pending.map((pass) => pass.roadbookItemId)]
  const unknown = queued.map(String).filter((id) => !passedItemIds.includes(id))
  const isWhole = unknown.length === 0 || !isExecutionActive(status)
  return {
    execution: isWhole ? execution : { ...execution, passedItemIds: [...passedItemIds, ...unknown] },
    nodePassQueue,
  }
}

const groupsOf = (queue: NodePassQueue) =>
  collectNodePassGroups({ ...queue, blockedReason: null, parked: [...queue.parked, ...queue.refused] })

type RestoredRun = Pick<RunState, 'execution' | 'odometer' | 'lastPoint' | 'restoreRejectedReason'>

function restoredRun(snapshot: ExecutionSnapshot | null, by: Hydration): RestoredRun {
  const nothing = {
    execution: createInitialExecutionState(),
    odometer: INITIAL_ODOMETER,
    lastPoint: null,
    restoreRejectedReason: null,
  }
  if (!snapshot) return nothing
  const { state, odometer, lastPoint } = snapshot
  const isOthers = state.context !== null && state.context.userId !== by.currentUserId
  if (shouldKeepCollecting(state.status)) notBefore(state.updatedAt)
  if (isOthers && !isExecutionActive(state.status)) return nothing
  if (isCheckOver(state, now())) return { ...nothing, execution: { ...state, status: 'downloaded' } }
  if (!isExecutionActive(state.status)) return { ...nothing, execution: state, lastPoint }
  // The drive is over: no roadbook is needed to send what is left.
  if (state.status === 'syncing' && state.context && !isOthers) {
    return { ...nothing, execution: interrupted(state), odometer, lastPoint }
  }
  // A roadbook that is gone can be downloaded again; the run with its waypoints and its distance can't.
  const hasLostRoadbook = (by.cachedRoadbookVersionId === null || state.hasLostRoadbook) && state.context !== null
  if (hasLostRoadbook && !isOthers) {
    return { ...nothing, execution: { ...state, hasLostRoadbook }, odometer, lastPoint }
  }
  const restoreRejectedReason = validateRestoredExecution({ snapshot: state, ...by })
  return restoreRejectedReason
    ? { ...nothing, restoreRejectedReason }
    : { execution: state, odometer, lastPoint, restoreRejectedReason }
}

/** The app was closed in the middle of the finish, which has to be made again. */
const interrupted = (state: ExecutionState): ExecutionState => ({
  ...state,
  status: 'sync_failed',
  lastBlockReason: FINISH_INTERRUPTED,
})
