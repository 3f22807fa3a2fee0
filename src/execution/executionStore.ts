import { withActions } from '@/platform/storeActions'
import { isExecutionActive } from './executionState'
import { enqueuePass, flushNodePasses } from './passes/passFlush'
import { completeStage } from './run/completeStage'
import { leaveFinishedRun, repeatFinish, settleFinishedRun } from './run/finishedRun'
import { hydrate } from './run/restore'
import {
  advanceOdometer,
  beginStage,
  browseTo,
  calibrateTotal,
  clearPartial,
  confirmPlace,
  countFrom,
  dispatch,
  followGps,
  markNodePassed,
  noteHandover,
  setProgress,
  undoOdometerReset,
} from './run/runActions'
import { runState } from './run/runState'
import './handover/otherRun'
import './run/trackOwnership'

const actions = {
  hydrate,
  // The run
  beginStage,
  dispatch,
  completeStage,
  repeatFinish,
  settleFinishedRun,
  leaveFinishedRun,
  noteHandover,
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
  confirmPlace,
  countFrom,
}

/** The one store of a stage run: its state, its odometer, and the waypoints that wait to be sent. */
export const useExecutionStore = withActions(runState, actions)

/** Whether a stage is being driven or just being ended; the app must not be reloaded under it. */
export const isStageRunActive = (): boolean => isExecutionActive(useExecutionStore.getState().execution.status)
