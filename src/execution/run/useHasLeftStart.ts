import { useIngestionStore } from '@/capture/ingestionStore'
import { useWorkbenchStore } from '@/events/workbenchStore'
import { useExecutionStore } from '../executionStore'
import { hasLeftStart } from '../roadbook/startZone'

/** Whether the car of the run has left its start behind, see `hasLeftStart`. */
export function useHasLeftStart(): boolean | null {
  const stageId = useExecutionStore((state) => state.execution.context?.stageId ?? '')
  const passed = useExecutionStore((state) => state.execution.passedItemIds)
  const items = useWorkbenchStore((state) => state.stageRoadbookCache[stageId]?.items)
  return useIngestionStore(({ lastPoint }) => (items ? hasLeftStart(items, passed, lastPoint) : null))
}
