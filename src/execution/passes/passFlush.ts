import { useIngestionStore } from '@/capture/ingestionStore'
import { findParked } from '@/capture/parked/parkedList'
import { isRunUnconfirmed } from '@/capture/track/trackBinding'
import { createMobileTrack, isPermanentRejection } from '@/capture/trackApi'
import { onAppStateChange } from '@/platform/appState'
import { now } from '@/platform/clock'
import { onNetworkReturn } from '@/platform/network'
import { errorText } from '@/server/apiRequest'
import { GONE, meaningOf } from '@/server/meaning'
import { signedInUserId } from '@/session/signedInUser'
import { persist } from '../run/persistence'
import { runState } from '../run/runState'
import { NodePassUploadError, uploadNodePasses } from './nodePassApi'
import {
  applyUploadFailure,
  applyUploadResult,
  bindQueueToTrack,
  canFlushParkedGroup,
  countPasses,
  enqueueNodePass,
  listsOf,
  type NodePassQueue,
  type PassList,
  type PendingNodePass,
  refusePasses,
  takeBatch,
  withoutDelays,
  withoutParkedDelays,
} from './nodePassQueue'

const UPLOAD_FAILED = '节点记录上传失败'
/** After so many single passes in a row that were refused, the rest of the batch is spared the same questions. */
const LONE_REFUSALS = 10
const { getState, setState } = runState

function changeQueue(change: (queue: NodePassQueue) => NodePassQueue): void {
  const { nodePassQueue } = getState()
  const next = change(nodePassQueue)
  if (next === nodePassQueue) return
  setState({ nodePassQueue: next })
  persist('queue')
}

/** For the run that is being driven: the queue takes no pass under another one. */
export function enqueuePass(pass: PendingNodePass): void {
  const { context } = getState().execution
  changeQueue((queue) => enqueueNodePass(context ? bindQueueToTrack(queue, context) : queue, pass))
}

// Waiting is for a server that doesn't answer, not for a car that was behind a mountain.
onNetworkReturn(() => changeQueue(withoutDelays))
onAppStateChange((state) => state === 'active' && changeQueue(withoutParkedDelays))

/** Points are sent every few seconds; after a silence of that long the server was out of reach. */
const SILENCE_MS = 30_000

// A phone with one bar never lost its network. That the points get through again tells as much.
useIngestionStore.subscribe(({ lastUploadAt }, before) => {
  if (lastUploadAt !== null && lastUploadAt - (before.lastUploadAt ?? 0) > SILENCE_MS) changeQueue(withoutDelays)
})

let flushing: Promise<void> | null = null

/** Sends the next passes of this run, then those of earlier ones. Never rejects; one flush at a time. */
export function flushNodePasses(accessToken: string): Promise<void> {
  flushing ??= flush(accessToken)
    .catch(() => {})
    .finally(() => {
      flushing = null
    })
  return flushing
}

/** Flushes for as long as that helps. */
async function flushWhileFewer(accessToken: string, count: () => number): Promise<void> {
  for (let before = Number.POSITIVE_INFINITY; count() > 0 && count() < before; ) {
    before = count()
    await flushNodePasses(accessToken)
  }
}

/** For the finish: all of this run's passes, at once. */
export async function flushRunPasses(accessToken: string): Promise<void> {
  // A flush that is under way may have begun before the last waypoint.
  await flushing
  changeQueue(withoutDelays)
  await flushWhileFewer(accessToken, () => countPasses([getState().nodePassQueue]))
}

/** For somebody who asks: whatever waits of any run, at once. */
export async function flushAllPasses(accessToken: string): Promise<void> {
  await flushing
  changeQueue(withoutDelays)
  // A run that fails waits from then on, so that the next round reaches those behind it.
  await flushNodePasses(accessToken)
  await flushWhileFewer(accessToken, () => countPasses(listsOf(getState().nodePassQueue)))
}

async function flush(accessToken: string): Promise<void> {
  const userId = getState().nodePassQueueUserId
  const isOwn = () => userId !== null && getState().nodePassQueueUserId === userId && signedInUserId() === userId
  for (const { trackId, roadbookVersionId, ...list } of listsOf(getState().nodePassQueue)) {
    if (!isOwn()) return
    const isDue = list.pending.length > 0 && canFlushParkedGroup(list, now()) && !isHeldBack(trackId)
    if (!trackId || !roadbookVersionId || !isDue) continue
    const name = { trackId, roadbookVersionId }
    try {
      await send(name, { ...list, accessToken, passes: takeBatch(list), isOwn })
    } catch (error) {
      const permanent = error instanceof NodePassUploadError && error.permanent
      const message = errorText(error, UPLOAD_FAILED)
      if (isOwn()) changeQueue((queue) => applyUploadFailure(queue, message, { permanent, now: now() }, name))
      if (!isOfListAlone(error)) return
    }
  }
}

/** The live track's passes wait, like its points, while the run may have to go on under another track. */
const isHeldBack = (trackId: string | null) => trackId === useIngestionStore.getState().trackId && isRunUnconfirmed()

/** A server out of reach is so for the other runs, too; what it says of one run isn't. */
const isOfListAlone = (error: unknown) =>
  error instanceof NodePassUploadError && (error.trackMissing || error.permanent)

interface Delivery {
  accessToken: string
  passes: PendingNodePass[]
  eventId?: string | null
  stageId?: string | null
  /** Whether the answer still belongs to who holds the queue. */
  isOwn: () => boolean
}

/** Each answer counts at once. A batch with a pass that the server can't take is halved until that one is alone. */
async function send(list: PassList, delivery: Delivery): Promise<void> {
  const batches = [delivery.passes]
  let refusals = 0
  for (let batch = batches.pop(); batch; batch = batches.pop()) {
    try {
      const { results } = await upload(list, { ...delivery, passes: batch })
      if (!delivery.isOwn()) return
      refusals = 0
      changeQueue((queue) => applyUploadResult(queue, results, now(), list))
    } catch (error) {
      // A driver who isn't let in today may be tomorrow; a body that can't be taken never is.
      if (!(error instanceof NodePassUploadError && isPermanentRejection(error.status))) throw error
      if (!delivery.isOwn()) return
      if (batch.length > 1 && refusals < LONE_REFUSALS && meaningOf(error) === 'faulty') {
        const half = Math.ceil(batch.length / 2)
        batches.push(batch.slice(half), batch.slice(0, half))
        continue
      }
      refusals += 1
      const ids = batch.map(({ roadbookItemId }) => roadbookItemId)
      changeQueue((queue) => refusePasses(queue, list, ids, error.message))
    }
  }
}

async function upload(list: PassList, delivery: Delivery) {
  const { accessToken, passes } = delivery
  const request = { ...list, accessToken, passes }
  try {
    return await uploadNodePasses(request)
  } catch (error) {
    const isMissing = error instanceof NodePassUploadError && error.trackMissing
    if (!isMissing) throw error
    if (await recreateTrack(list, delivery)) return uploadNodePasses(request)
    // An archived event gets no track any more.
    if (findParked(list.trackId)?.rejectedArchived) throw new NodePassUploadError('活动已归档', GONE)
    throw error
  }
}

/** Whether the server has the track again. */
async function recreateTrack({ trackId, roadbookVersionId }: PassList, delivery: Delivery): Promise<boolean> {
  const capture = useIngestionStore.getState()
  const { accessToken } = delivery
  const { context } = getState().execution
  const known = context?.trackId === trackId ? context : null
  const eventId = delivery.eventId ?? known?.eventId
  const stageId = delivery.stageId ?? known?.stageId
  if (!eventId || !stageId) return false
  try {
    // The ingestion store creates its own tracks: it alone knows whether one goes on with another phone's. Left to its next
    // pass, the waypoints would wait long after hours without network.
    if (capture.trackId === trackId ? !capture.remoteTrackReady : findParked(trackId)) {
      return await capture.ensureRemoteTrack({ accessToken, title: capture.currentTrackTitle, trackId })
    }
    const { deviceId, sourceMode } = capture
    await createMobileTrack({ accessToken, eventId, deviceId, sourceMode, trackId, stageId, roadbookVersionId })
    return true
  } catch {
    return false
  }
}

/** The passes of a run that the server has yet to take. */
export const countPassesLeft = (trackId: string): number =>
  countPasses(listsOf(getState().nodePassQueue).filter((list) => list.trackId === trackId))
