import type { StoreApi, UseBoundStore } from 'zustand'
import { enqueuePass, flushNodePasses } from './passes/passFlush'
import { completeStage } from './run/completeStage'
import { hydrate } from './run/restore'
import { type RunState, runState } from './run/runState'
import {
  advanceOdometer,
  beginStage,
  browseTo,
  calibrateTotal,
  clearPartial,
  dispatch,
  followGps,
  markNodePassed,
  setProgress,
  undoOdometerReset,
} from './run/stageRun'

const actions = {
  hydrate,
  // The run
  beginStage,
  dispatch,
  completeStage,
  // On the way
  setProgress,
  browseTo,
  followGps,
  markNodePassed,
  enqueuePass,
  flushNodePasses,
  // The odometer
  advanceOdometer,
  calibrateTotal,
  clearPartial,
  undoOdometerReset,
}

// The actions work on the state from modules of their own, so they join it here, where nothing depends on them.
runState.setState(actions as Partial<RunState>)

/** The one store of a stage run: its state, its odometer, and the waypoints that wait to be sent. */
export const useExecutionStore = runState as unknown as UseBoundStore<StoreApi<RunState & typeof actions>>
