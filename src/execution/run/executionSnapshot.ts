/*
 * Keeps a run on the phone as one JSON file with its state, last fix and odometer, so that it can
 * be taken up after the app has ended. What is read back is checked and completed before the rest
 * of the program sees it, and each save carries the current version.
 */
import type { NormalizedPoint } from '@/capture/trackPoint'
import { jsonFile } from '@/platform/storage/jsonFile'
import { fieldsOf, isFields, numberOrNull, textsOf } from '@/server/readers'
import { recordForms } from '@/server/storedRecords'
import {
  createInitialExecutionState,
  type ExecutionContext,
  type ExecutionState,
  INITIAL_PROGRESS,
  isExecutionStatus,
} from '../executionState'
import { INITIAL_ODOMETER, type Odometer } from '../odometer'

const forms = recordForms(4)
const SNAPSHOT_VERSION = forms.latest

/** A run as it is stored. */
export interface ExecutionSnapshot {
  state: ExecutionState
  lastPoint: NormalizedPoint | null
  odometer: Odometer
  version: number
}

function readSnapshot(value: unknown): ExecutionSnapshot | null {
  const { state, odometer, lastPoint } = fieldsOf(forms.read(value))
  const { status, context, progress, passedItemIds } = fieldsOf(state)
  if (!isExecutionStatus(status) || !isFields(odometer) || numberOrNull(odometer.rawTraveledM) === null) return null
  // The order of the spreads matters: initial values first, stored ones over them, checked fields
  // last, or the raw stored context and passed items would win. A stored progress of only
  // currentIndex 7 keeps the 7 and takes its other fields from INITIAL_PROGRESS.
  return {
    state: {
      ...createInitialExecutionState(0),
      ...(state as Partial<ExecutionState>),
      context: isFields(context) ? (context as unknown as ExecutionContext) : null,
      progress: { ...INITIAL_PROGRESS, ...fieldsOf(progress) },
      passedItemIds: textsOf(passedItemIds),
    },
    lastPoint: isFields(lastPoint) ? (lastPoint as unknown as NormalizedPoint) : null,
    odometer: { ...INITIAL_ODOMETER, ...odometer },
    version: SNAPSHOT_VERSION,
  }
}

const file = jsonFile('ranvik-stage-execution.json', readSnapshot, { hasLog: true })

export const loadExecutionSnapshot = (): Promise<ExecutionSnapshot | null> => file.load()

/** Rejects when it could not be written. */
export const saveExecutionSnapshot = (run: Omit<ExecutionSnapshot, 'version'>): Promise<void> =>
  file.save({ state: run.state, lastPoint: run.lastPoint, odometer: run.odometer, version: SNAPSHOT_VERSION })

export const clearExecutionSnapshot = (): Promise<void> => file.remove()
