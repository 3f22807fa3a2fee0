import type { NormalizedPoint } from '@/capture/trackPoint'
import { create } from '@/platform/store'
import { createInitialExecutionState, type ExecutionState } from '../executionState'
import { INITIAL_ODOMETER } from '../odometer'
import { EMPTY_NODE_PASS_QUEUE, type NodePassQueue } from '../passes/nodePassQueue'
import type { StageOdometer } from '../stageOdometer'

const initialState = () => ({
  execution: createInitialExecutionState() as ExecutionState,
  nodePassQueue: EMPTY_NODE_PASS_QUEUE as NodePassQueue,
  /** Whose queue it is; nothing is stored while that isn't known. */
  nodePassQueueUserId: null as string | null,
  odometer: INITIAL_ODOMETER as StageOdometer,
  /** When the odometer was last saved for its own sake. */
  odometerPersistedAt: Number.NEGATIVE_INFINITY,
  lastPoint: null as NormalizedPoint | null,
  /** Whether what earlier runs of the app left has been read. */
  isHydrated: false,
  /** Why a stored run doesn't go on. */
  restoreRejectedReason: null as string | null,
})

export type RunState = ReturnType<typeof initialState>

/** The observable state. Its actions join it in `executionStore.ts`. */
export const runState = create<RunState>()(initialState)
