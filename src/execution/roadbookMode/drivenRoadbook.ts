import type { RoadbookDocument } from '@/events/roadbook/roadbookDocument'
import { selectActiveRoadbook, useWorkbenchStore } from '@/events/workbenchStore'
import { canEnterRoadbookMode, type ExecutionState } from '../executionState'
import { useExecutionStore } from '../executionStore'

type Workbench = Parameters<typeof selectActiveRoadbook>[0]

/**
 * A run has its own roadbook from its checks to its last byte, whichever stage somebody looks at meanwhile. Between runs
 * it is the selected one.
 */
export function selectDrivenRoadbook(workbench: Workbench, execution: ExecutionState): RoadbookDocument | null {
  const { status, context } = execution
  if (!context || !canEnterRoadbookMode(status)) return selectActiveRoadbook(workbench)
  const own = workbench.stageRoadbookCache[context.stageId]
  if (own) return own
  const active = selectActiveRoadbook(workbench)
  return active?.currentVersion.id === context.roadbookVersionId ? active : null
}

export function useDrivenRoadbook(): RoadbookDocument | null {
  const execution = useExecutionStore((state) => state.execution)
  return useWorkbenchStore((state) => selectDrivenRoadbook(state, execution))
}
