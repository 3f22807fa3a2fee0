import type { NormalizedPoint } from '@/capture/trackPoint'
import { create } from '@/platform/store'
import { createInitialExecutionState, type ExecutionState } from '../executionState'
import { INITIAL_ODOMETER } from '../odometer'
import { EMPTY_NODE_PASS_QUEUE, type NodePassQueue } from '../passes/nodePassQueue'
import type { StageOdometer } from '../stageOdometer'

export interface RunState {
  execution: ExecutionState
  nodePassQueue: NodePassQueue
  /** Whose queue it is; nothing is stored while that isn't known. */
  nodePassQueueUserId: string | null
  odometer: StageOdometer
  /** When the odometer was last saved for its own sake. */
  odometerPersistedAt: number
  lastPoint: NormalizedPoint | null
  /** Whether what earlier runs of the app left has been read. */
  isHydrated: boolean
  /** Why a stored run doesn't go on. */
  restoreRejectedReason: string | null
}

/** The observable state. Its actions join it in `executionStore.ts`. */
export const runState = create<RunState>()(() => ({
  execution: createInitialExecutionState(),
  nodePassQueue: EMPTY_NODE_PASS_QUEUE,
  nodePassQueueUserId: null,
  odometer: INITIAL_ODOMETER,
  odometerPersistedAt: Number.NEGATIVE_INFINITY,
  lastPoint: null,
  isHydrated: false,
  restoreRejectedReason: null,
}))
