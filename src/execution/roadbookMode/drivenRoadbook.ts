import type { RoadbookDocument } from '@/events/roadbook/roadbookDocument'
import { selectActiveRoadbook, useWorkbenchStore } from '@/events/workbenchStore'
import { type ExecutionState, isExecutionActive } from '../executionState'
import { useExecutionStore } from '../executionStore'

type Workbench = Parameters<typeof selectActiveRoadbook>[0]

/** A run is driven by its own roadbook, whichever stage somebody looks at meanwhile. Between runs it is the selected one. */
export function selectDrivenRoadbook(workbench: Workbench, execution: ExecutionState): RoadbookDocument | null {
  const { status, context } = execution
  const isRun = context !== null && (isExecutionActive(status) || status === 'sync_failed')
  if (!isRun) return selectActiveRoadbook(workbench)
  const own = workbench.stageRoadbookCache[context.stageId]
  if (own) return own
  const active = selectActiveRoadbook(workbench)
  return active?.currentVersion.id === context.roadbookVersionId ? active : null
}

export function useDrivenRoadbook(): RoadbookDocument | null {
  const execution = useExecutionStore((state) => state.execution)
  return useWorkbenchStore((state) => selectDrivenRoadbook(state, execution))
}
