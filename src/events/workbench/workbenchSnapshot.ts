import { jsonFile } from '@/platform/storage/jsonFile'
import { fieldsOf, isFields, isId, listOf, sentId } from '@/server/readers'
import { recordForms } from '@/server/storedRecords'
import { type ClockMark, clockMark, offsetsToStore, readClockMark, storedOffsets } from '../serverClock'
import { type StageTask, storedTask } from '../stageTasks'
import { type OwnDrives, readOwnDrives } from './ownDrives'

export const NOTHING_KEPT = {
  selectedEventId: null as string | null,
  selectedStageId: null as string | null,
  stageTasksByEvent: {} as Record<string, StageTask[]>,
  /** Events that are over and have no roadbook: nobody will write one, so the server isn't asked at each start. */
  eventsWithoutRoadbook: [] as string[],
  /** What the server may not know yet. */
  ownDrives: {} as OwnDrives,
  /** Stages that the server has listed before, and lists no more. */
  withdrawnStages: [] as string[],
  /** Events whose stages can't be run, with their status: the server's list tells, never a stored roadbook. */
  blockedEvents: {} as Record<string, string>,
}

/** What the workbench keeps of a user between two runs of the app. */
export type WorkbenchSnapshot = typeof NOTHING_KEPT & { ownerUserId: string }

const forms = recordForms(1)

const isText = (value: unknown): value is string => typeof value === 'string'

const tasksOf = (value: unknown): Record<string, StageTask[]> =>
  Object.fromEntries(
    Object.entries(fieldsOf(value)).map(([eventId, tasks]) => [
      eventId,
      listOf(tasks)
        .filter((task) => isFields(fieldsOf(task).stage))
        .map(storedTask),
    ]),
  )

const snapshotFile = (userId: string) =>
  jsonFile<WorkbenchSnapshot & { version: number; clock: ClockMark | null }>(
    `ranvik-workbench-${userId.replace(/[^a-zA-Z0-9._-]/g, '-').slice(0, 96)}.json`,
    (value) => {
      const { ownerUserId, stageTasksByEvent, ...stored } = fieldsOf(forms.read(value))
      if (typeof ownerUserId !== 'string') return null
      if (stageTasksByEvent !== null && !isFields(stageTasksByEvent)) return null
      return {
        ownerUserId,
        selectedEventId: sentId(stored.selectedEventId) ?? null,
        selectedStageId: sentId(stored.selectedStageId) ?? null,
        stageTasksByEvent: tasksOf(stageTasksByEvent),
        eventsWithoutRoadbook: listOf(stored.eventsWithoutRoadbook).filter(isId),
        ownDrives: readOwnDrives(stored.ownDrives),
        withdrawnStages: listOf(stored.withdrawnStages).filter(isId),
        blockedEvents: Object.fromEntries(
          Object.entries(fieldsOf(stored.blockedEvents)).flatMap(([id, status]) =>
            isText(status) ? [[id, status]] : [],
          ),
        ),
        version: forms.latest,
        clock: readClockMark(stored.clock),
      }
    },
    { hasCopies: true },
  )

/** `kept` may hold more, which isn't stored. */
export const saveWorkbenchSnapshot = (kept: WorkbenchSnapshot): Promise<void> =>
  snapshotFile(kept.ownerUserId).save({
    ownerUserId: kept.ownerUserId,
    selectedEventId: kept.selectedEventId,
    selectedStageId: kept.selectedStageId,
    stageTasksByEvent: offsetsToStore(kept.stageTasksByEvent),
    eventsWithoutRoadbook: kept.eventsWithoutRoadbook,
    ownDrives: kept.ownDrives,
    withdrawnStages: kept.withdrawnStages,
    blockedEvents: kept.blockedEvents,
    version: forms.latest,
    clock: clockMark(),
  })

export async function loadWorkbenchSnapshot(userId: string): Promise<WorkbenchSnapshot | null> {
  const stored = await snapshotFile(userId).load()
  if (stored?.ownerUserId !== userId) return null
  const { clock, ...snapshot } = stored
  return { ...snapshot, stageTasksByEvent: storedOffsets(snapshot.stageTasksByEvent, clock) }
}
