import type { FinishNote } from '@/capture/trackApi'
import { now } from '@/platform/clock'

/** How far a run of a stage is: from its roadbook on the phone to the last acknowledged byte. */
export type ExecutionStatus =
  | 'not_downloaded'
  | 'downloaded'
  | 'ready'
  | 'waiting_start'
  | 'running'
  /** The finish is reached; recording goes on until the driver confirms. */
  | 'finish_armed'
  | 'syncing'
  /** The drive is over, with data still to be sent. */
  | 'sync_failed'
  | 'completed'

/** Whose run it is, of what, and which track records it. */
export interface ExecutionContext {
  userId: string
  eventId: string
  stageId: string
  roadbookVersionId: string
  roadbookChecksum: string | null
  trackId: string
}

export const INITIAL_PROGRESS = {
  /** The box at the odometer's distance. */
  currentIndex: 0,
  /** The box that the driver looks at; null while the view follows the car. */
  viewIndex: null as number | null,
  candidateIndex: null as number | null,
  /** The furthest box whose waypoint was passed. */
  lastPassedIndex: null as number | null,
  candidateHits: 0,
  candidateFirstHitAt: null as number | null,
  lastProgress: 0,
}

export type ExecutionProgress = typeof INITIAL_PROGRESS

export interface LastCompletedRun {
  context: ExecutionContext
  passedItemIds: string[]
  currentIndex: number
  completedAt: number
  isHandedOver?: boolean
}

export const createInitialExecutionState = (updatedAt: number = now()) => ({
  status: 'not_downloaded' as ExecutionStatus,
  context: null as ExecutionContext | null,
  progress: { ...INITIAL_PROGRESS },
  /** Keys of the passed boxes in the order of passing, each once. */
  passedItemIds: [] as string[],
  /** Why the last check failed, what is still to be sent, or after that what the server has refused. */
  lastBlockReason: null as string | null,
  updatedAt,
})

export type ExecutionState = ReturnType<typeof createInitialExecutionState> & {
  lastCompletedRun?: LastCompletedRun | null
  /** What the driver said at the finish, for as long as the server may not have it. */
  finishNote?: FinishNote | null
  /** The run has ended here, and goes on on another phone. */
  isHandedOver?: boolean
  /** The phone has lost the roadbook that the run began with; the one in its place may be a later version. */
  hasLostRoadbook?: boolean
}

export type ExecutionEvent =
  | {
      type:
        | 'roadbook_downloaded'
        | 'precheck_passed'
        | 'start_window_entered'
        | 'started'
        | 'finish_armed'
        | 'finish_requested'
        | 'sync_retry'
        | 'roadbook_cleared'
        | 'reset'
    }
  | { type: 'precheck_failed' | 'sync_pending'; reason: string }
  /** `refusal`: why the server has not taken everything. */
  | { type: 'sync_settled'; refusal?: string | null }

/** An event that is not listed for a status changes nothing. */
const TRANSITIONS: Record<ExecutionStatus, Partial<Record<ExecutionEvent['type'], ExecutionStatus>>> = {
  not_downloaded: { roadbook_downloaded: 'downloaded' },
  downloaded: { precheck_passed: 'ready', roadbook_cleared: 'not_downloaded' },
  ready: {
    start_window_entered: 'waiting_start',
    started: 'running',
    precheck_failed: 'downloaded',
    roadbook_cleared: 'not_downloaded',
  },
  waiting_start: { started: 'running', precheck_failed: 'downloaded', roadbook_cleared: 'not_downloaded' },
  running: { finish_armed: 'finish_armed', finish_requested: 'syncing' },
  finish_armed: { finish_requested: 'syncing' },
  syncing: { sync_settled: 'completed', sync_pending: 'sync_failed' },
  sync_failed: { sync_retry: 'syncing', sync_settled: 'completed', sync_pending: 'sync_failed' },
  completed: { roadbook_cleared: 'not_downloaded' },
}

export const isExecutionStatus = (value: unknown): value is ExecutionStatus =>
  typeof value === 'string' && Object.hasOwn(TRANSITIONS, value)

/** Gives the very same record back when the event doesn't fit. */
export function reduceExecutionState(
  state: ExecutionState,
  event: ExecutionEvent,
  updatedAt: number = now(),
): ExecutionState {
  if (event.type === 'reset') return createInitialExecutionState(updatedAt)
  const status = TRANSITIONS[state.status][event.type]
  if (!status) return state
  const next = { ...state, status, updatedAt }
  switch (event.type) {
    case 'roadbook_cleared':
      return createInitialExecutionState(updatedAt)
    case 'precheck_failed':
    case 'sync_pending':
      return { ...next, lastBlockReason: event.reason }
    case 'sync_settled':
      return { ...next, lastBlockReason: event.refusal ?? null }
    case 'started':
      return { ...next, lastBlockReason: null }
    default:
      return next
  }
}

/** The check has passed, and the start is still to come. */
export const awaitsStart = (status: ExecutionStatus): boolean => status === 'ready' || status === 'waiting_start'

/** The run can't be replaced by another one. */
export const isExecutionActive = (status: ExecutionStatus): boolean =>
  status === 'running' || status === 'finish_armed' || status === 'syncing'

/** The car is on the stage, so the GPS has to go on. */
export const shouldKeepCollecting = (status: ExecutionStatus): boolean =>
  status === 'running' || status === 'finish_armed'

/** The drive has ended, whatever is still to be sent; no more fixes come. */
export const isDriveOver = (status: ExecutionStatus): boolean =>
  status === 'syncing' || status === 'sync_failed' || status === 'completed'

export const canEnterRoadbookMode = (status: ExecutionStatus): boolean =>
  awaitsStart(status) || status === 'sync_failed' || isExecutionActive(status)

export const isAutoScrolling = (progress: ExecutionProgress): boolean => progress.viewIndex === null
