import { onTimeSet } from '@/platform/clock'
import { withActions } from '@/platform/storeActions'
import type { RoadbookDocument } from './roadbook/roadbookDocument'
import { isServerTimeKnown, withoutOffsets } from './serverClock'
import { downloadRoadbook, downloadStageRoadbook } from './workbench/downloads'
import { hydrateCachedRoadbooks } from './workbench/hydration'
import { loadEvents, loadPublicEvents, loadStageTasks } from './workbench/lists'
import { type OwnDrive, withOwnDrives } from './workbench/ownDrives'
import { persistWorkbench, proposal, reset, type WorkbenchState, workbenchState } from './workbench/workbenchState'

const { setState } = workbenchState

function selectEvent(selectedEventId: string): void {
  proposal.eventId = null
  setState({ selectedEventId, roadbookStatus: 'idle', roadbookError: null, downloadingEventId: null })
  persistWorkbench()
}

function selectStage(selectedStageId: string): void {
  setState({ selectedStageId })
  persistWorkbench()
}

/** The driver has seen that the stage starts at another time. */
const dismissStartTimeChange = (eventId: string, stageId: string): void =>
  setState(({ startTimeChanges }) => {
    const changes = startTimeChanges[eventId]?.filter((change) => change.stageId !== stageId)
    return changes ? { startTimeChanges: { ...startTimeChanges, [eventId]: changes } } : {}
  })

/** How far the user has come with a stage on this phone, for as long as the server hasn't heard of its end. */
function noteDrive({ eventId, stageId }: { eventId: string; stageId: string }, drive: OwnDrive): void {
  if (workbenchState.getState().ownDrives[stageId] === drive) return
  setState(({ ownDrives, stageTasksByEvent }) => {
    const tasks = stageTasksByEvent[eventId]
    return {
      ownDrives: { ...ownDrives, [stageId]: drive },
      ...(tasks && {
        stageTasksByEvent: { ...stageTasksByEvent, [eventId]: withOwnDrives(tasks, { [stageId]: drive }) },
      }),
    }
  })
  persistWorkbench()
}

// Whoever has listened to the satellites: what the phone's clock lacked to the server's is no longer true.
onTimeSet(() => {
  if (isServerTimeKnown()) return
  setState(({ stageTasksByEvent }) => ({ stageTasksByEvent: withoutOffsets(stageTasksByEvent) }))
  persistWorkbench()
})

const actions = {
  hydrateCachedRoadbooks,
  loadEvents,
  loadPublicEvents,
  loadStageTasks,
  downloadRoadbook,
  downloadStageRoadbook,
  selectEvent,
  selectStage,
  dismissStartTimeChange,
  noteDrive,
  reset,
}

/** The one holder of events, stages and roadbooks. None of its actions rejects; a failure stands in its status. */
export const useWorkbenchStore = withActions(workbenchState, actions)

/** The roadbook in use. A selected stage has its own or none; the event's never takes its place. */
export function selectActiveRoadbook(
  state: Pick<WorkbenchState, 'selectedEventId' | 'selectedStageId' | 'roadbookCache' | 'stageRoadbookCache'>,
): RoadbookDocument | null {
  const { selectedEventId, selectedStageId, roadbookCache, stageRoadbookCache } = state
  if (selectedStageId) return stageRoadbookCache[selectedStageId] ?? null
  return (selectedEventId && roadbookCache[selectedEventId]) || (Object.values(roadbookCache)[0] ?? null)
}
