// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import type { RoadbookDocument } from '@/events/roadbook/roadbookDocument'
import { createInitialExecutionState, type ExecutionContext, type ExecutionStatus } from '../executionState'
import { selectDrivenRoadbook } from './drivenRoadbook'

/**
 * The version's id is enough to tell the roadbooks apart.
 */
const roadbook = (id: string) => ({ currentVersion: { id } }) as RoadbookDocument

// The run keeps its own roadbook in the states from ready to a failed upload. Before and after
// these the selected stage decides.
test.each<[ExecutionStatus, string]>([
  ['downloaded', 'looked-at'],
  ['ready', 'run'],
  ['waiting_start', 'run'],
  ['running', 'run'],
  ['sync_failed', 'run'],
  ['completed', 'looked-at'],
])('with a run that is %s and another stage selected, it is that of the stage %s', (status, expected) => {
  const context = { stageId: 'run', roadbookVersionId: 'run' } as ExecutionContext
  // Both roadbooks are at hand, so the status alone decides and not a gap in the cache.
  const workbench = {
    selectedEventId: 'event',
    selectedStageId: 'looked-at',
    roadbookCache: {},
    stageRoadbookCache: { run: roadbook('run'), 'looked-at': roadbook('looked-at') },
  }
  const driven = selectDrivenRoadbook(workbench, { ...createInitialExecutionState(0), status, context })
  expect(driven?.currentVersion.id).toBe(expected)
})
