import { renameTrack } from '@/capture/track/runTrack'
import { createTrackId } from '@/capture/trackPoint'
import { now } from '@/platform/clock'
import { monotonicNow } from '@/platform/monotonicClock'
import {
  createInitialExecutionState,
  type ExecutionContext,
  type ExecutionEvent,
  type ExecutionProgress,
  type ExecutionState,
  INITIAL_PROGRESS,
  isExecutionActive,
  type LastCompletedRun,
  reduceExecutionState,
} from '../executionState'
import { INITIAL_ODOMETER, type OdometerSample, resetPartial } from '../odometer'
import { bindQueueToTrack } from '../passes/nodePassQueue'
import { LastFix } from '../setReadings'
import { advanceStage, calibrateStage, configFor, placedAt, type StageOdometer, undoStageReset } from '../stageOdometer'
import { persist } from './persistence'
import { runState } from './runState'

const { getState, setState } = runState

const ODOMETER_SAVE_INTERVAL_MS = 2000

export function dispatch(event: ExecutionEvent): void {
  const { execution } = getState()
  const next = reduceExecutionState(execution, event)
  if (next === execution) return
  // What the car drove before its start is no part of the stage.
  setState({ execution: next, ...(event.type === 'started' && { odometer: INITIAL_ODOMETER }) })
  persist('run')
}

/** The run that has ended last: what pages show until the next one has something to show. */
function lastRun({ status, context, passedItemIds, progress, ...run }: ExecutionState): LastCompletedRun | null {
  const hasEnded = status === 'completed' || status === 'sync_failed'
  return hasEnded && context
    ? {
        context,
        passedItemIds,
        currentIndex: progress.currentIndex,
        completedAt: run.updatedAt,
        ...(run.isHandedOver && { isHandedOver: true }),
      }
    : (run.lastCompletedRun ?? null)
}

const BOUND_TO = ['userId', 'eventId', 'stageId', 'roadbookVersionId'] as const

/** Whether both are a user's runs of one stage by the same roadbook, on whichever track. */
export const isSameBinding = (one: ExecutionContext, other: Omit<ExecutionContext, 'trackId'>): boolean =>
  BOUND_TO.every((name) => one[name] === other[name])

/**
 * Binds the run that comes next. An active run stays as it is, and so does one whose data is still to be sent:
 * `leaveFinishedRun` does that. Nothing happens before `hydrate` has told what this user's earlier run was.
 */
export function beginStage(context: ExecutionContext): void {
  const { execution, nodePassQueueUserId } = getState()
  const { status } = execution
  if (nodePassQueueUserId !== context.userId || isExecutionActive(status) || status === 'sync_failed') return
  bindRun(context)
}

export function bindRun(context: ExecutionContext): void {
  const { execution, nodePassQueue } = getState()
  const { status, context: current } = execution
  const isOther = current !== null && !isSameBinding(current, context)
  const isFresh = isOther || status === 'completed' || status === 'sync_failed'
  setState({
    execution: {
      ...(isFresh ? createInitialExecutionState() : execution),
      context,
      progress: { ...INITIAL_PROGRESS },
      passedItemIds: [],
      lastCompletedRun: lastRun(execution),
      updatedAt: now(),
    },
    nodePassQueue: bindQueueToTrack(nodePassQueue, context),
    nodePassQueueUserId: context.userId,
  })
  persist('queue', 'run')
}

/**
 * The run goes on under a track of its own: another phone has the one that it had, and doesn't drive it. Or it goes on
 * with that phone's run, of which the server would not hear for a track that it may have already.
 */
export function partFromTrack(continuesTrackId: string | null = null): void {
  const trackId = createTrackId(now())
  const { context } = getState().execution
  if (!context) return
  renameTrack(trackId, continuesTrackId)
  setState(({ execution, nodePassQueue }) => ({
    execution: { ...execution, context: { ...context, trackId } },
    nodePassQueue: { ...nodePassQueue, trackId },
  }))
  persist('queue', 'run')
}

function changeRun(change: (execution: ExecutionState) => Partial<ExecutionState>): void {
  setState(({ execution }) => ({ execution: { ...execution, ...change(execution), updatedAt: now() } }))
  persist('run')
}

/** Nobody has driven the stage by this phone. */
export const unstart = (): void =>
  changeRun(() => ({ status: 'ready', passedItemIds: [], progress: { ...INITIAL_PROGRESS } }))

/** Notes that the driver goes on with another phone. */
export const noteHandover = (): void => changeRun(() => ({ isHandedOver: true }))

export const setProgress = (changes: Partial<ExecutionProgress>): void =>
  changeRun(({ progress }) => ({ progress: { ...progress, ...changes } }))

/** `itemKey` is the box's id as text, or its number when it has none. */
export function markNodePassed(itemKey: string, index: number): void {
  if (getState().execution.passedItemIds.includes(itemKey)) return
  changeRun(({ progress, passedItemIds }) => ({
    passedItemIds: [...passedItemIds, itemKey],
    progress: {
      ...progress,
      lastPassedIndex: Math.max(progress.lastPassedIndex ?? -1, index),
      candidateIndex: null,
      candidateHits: 0,
      candidateFirstHitAt: null,
    },
  }))
}

/** Shows a box whatever the car does. */
export const browseTo = (index: number, itemCount: number): void =>
  setProgress({ viewIndex: Math.min(Math.max(index, 0), Math.max(itemCount - 1, 0)) })

export const followGps = (): void => setProgress({ viewIndex: null })

const lastFix = new LastFix()

/** `arrivedAt` is a monotonic time. */
export function advanceOdometer(sample: OdometerSample, arrivedAt?: number): void {
  const { odometer, odometerPersistedAt } = getState()
  lastFix.see(sample, configFor(odometer, sample), arrivedAt)
  const next = advanceStage(odometer, sample)
  if (next === odometer) return
  const at = monotonicNow()
  const isDue = at - odometerPersistedAt >= ODOMETER_SAVE_INTERVAL_MS
  setState({ odometer: next, ...(isDue && { odometerPersistedAt: at }) })
  if (isDue) persist('run')
}

function changeOdometer(change: (odometer: StageOdometer) => StageOdometer): void {
  const { odometer } = getState()
  const next = change(odometer)
  if (next === odometer) return
  setState({ odometer: next, odometerPersistedAt: monotonicNow() })
  persist('run')
}

export const calibrateTotal = (distanceM: number): void =>
  changeOdometer((odometer) => lastFix.dateSet(calibrateStage(odometer, distanceM), 'total'))
export const clearPartial = (): void => changeOdometer((odometer) => lastFix.dateSet(resetPartial(odometer), 'partial'))
export const undoOdometerReset = (): void => changeOdometer(undoStageReset)

/** A waypoint tells how far along the roadbook the car is. */
export const confirmPlace = (placeM: number, isNextWaypoint: boolean): void =>
  changeOdometer((odometer) => placedAt(odometer, placeM, isNextWaypoint))

/** The total is what another phone knew last, at this box. */
export const countFrom = (countsFromIndex: number): void =>
  changeOdometer((odometer) => ({ ...odometer, wayOffsetsM: [], countsFromIndex }))
