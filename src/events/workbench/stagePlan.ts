import { useShallow } from 'zustand/react/shallow'
import type { StagePlan } from '../mayStart'
import { useWorkbenchStore } from '../workbenchStore'
import { isUnderWay } from './ownDrives'
import { stageTaskOf, type WorkbenchState } from './workbenchState'

type Id = string | null | undefined

/** What `mayStart` has to know of a stage. */
export const stagePlanOf = (workbench: WorkbenchState, eventId: Id, stageId: Id): StagePlan => ({
  task: stageTaskOf(workbench, eventId, stageId),
  blockedBy: workbench.blockedEvents[eventId ?? ''],
  isWithdrawn: workbench.withdrawnStages.includes(stageId ?? ''),
})

export const useStagePlan = (eventId: Id, stageId: Id): StagePlan =>
  useWorkbenchStore(useShallow((workbench) => stagePlanOf(workbench, eventId, stageId)))

/** Whoever is on a stage, perhaps with another phone, may go on, whatever has become of its start. */
export const useIsUnderWay = ({ task }: StagePlan): boolean =>
  useWorkbenchStore(({ ownDrives }) => task !== null && isUnderWay(task, ownDrives))
