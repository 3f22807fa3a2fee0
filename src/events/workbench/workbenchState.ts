import { doesSelectionEndDrive } from '@/capture/recordedDrive'
import { untilSaved } from '@/platform/storage/unsaved'
import { create } from '@/platform/store'
import type { MyEvent } from '../myEvents'
import type { PublicEvent } from '../publicEvents'
import type { RoadbookDocument } from '../roadbook/roadbookDocument'
import type { StageTask } from '../stageTasks'
import type { StartTimeChange } from '../startTimeChanges'
import { saveWorkbenchSnapshot, type WorkbenchSnapshot } from './workbenchSnapshot'

type ListStatus = 'idle' | 'loading' | 'ready' | 'error'

export interface WorkbenchState extends Omit<WorkbenchSnapshot, 'ownerUserId'> {
  /** What was stored for `activeUserId` has been read. */
  cacheHydrated: boolean
  activeUserId: string | null
  eventsStatus: ListStatus
  eventsError: string | null
  events: MyEvent[]
  /** The run and the files of the user are back, so that the server's events may take their place. */
  mayEventsCome: boolean
  publicEventsStatus: ListStatus
  publicEventsError: string | null
  publicEvents: PublicEvent[]
  /** Of the roadbooks of events and of stages alike. */
  roadbookStatus: 'idle' | 'downloading' | 'error'
  roadbookError: string | null
  downloadingEventId: string | null
  /** Roadbooks of whole events, by event. */
  roadbookCache: Record<string, RoadbookDocument>
  stageTasksStatus: ListStatus
  stageTasksError: string | null
  startTimeChanges: Record<string, StartTimeChange[]>
  /** Roadbooks of single stages, by stage. */
  stageRoadbookCache: Record<string, RoadbookDocument>
  downloadingStageId: string | null
}

const INITIAL_WORKBENCH: WorkbenchState = {
  cacheHydrated: false,
  activeUserId: null,
  eventsStatus: 'idle',
  eventsError: null,
  events: [],
  mayEventsCome: false,
  publicEventsStatus: 'idle',
  publicEventsError: null,
  publicEvents: [],
  roadbookStatus: 'idle',
  roadbookError: null,
  downloadingEventId: null,
  selectedEventId: null,
  roadbookCache: {},
  eventsWithoutRoadbook: [],
  stageTasksStatus: 'idle',
  stageTasksError: null,
  stageTasksByEvent: {},
  startTimeChanges: {},
  ownDrives: {},
  withdrawnStages: [],
  selectedStageId: null,
  stageRoadbookCache: {},
  downloadingStageId: null,
}

export const workbenchState = create<WorkbenchState>(() => INITIAL_WORKBENCH)

// Raised whenever the store is cleared: what was asked for before that is another user's, or nobody's.
let generation = 0

/** To be asked after each wait: whether the store still holds the data of the user for whom the work began. */
export function sameUserAsNow(): () => boolean {
  const current = generation
  return () => current === generation
}

/** The public events belong to nobody, and stay. */
export function reset(): void {
  generation += 1
  const { publicEventsStatus, publicEventsError, publicEvents } = workbenchState.getState()
  workbenchState.setState({ ...INITIAL_WORKBENCH, publicEventsStatus, publicEventsError, publicEvents })
}

/** The stage as the server lists it; null when it doesn't. */
export const stageTaskOf = (
  { stageTasksByEvent }: Pick<WorkbenchState, 'stageTasksByEvent'>,
  eventId: string | null | undefined,
  stageId: string | null | undefined,
): StageTask | null => stageTasksByEvent[eventId ?? '']?.find(({ stage }) => stage.id === stageId) ?? null

/** The version that a stage is to be driven by, whatever the phone has. */
export const nextVersionOf = ({ event, stage }: RoadbookDocument): string | undefined =>
  stageTaskOf(workbenchState.getState(), event.eventId, stage?.id)?.roadbook.versionId

const saving = untilSaved()

/** Writes what the next start needs. */
export function persistWorkbench(): void {
  const { activeUserId, ...state } = workbenchState.getState()
  if (!activeUserId) return
  const { selectedEventId, selectedStageId, stageTasksByEvent, eventsWithoutRoadbook, ownDrives, withdrawnStages } =
    state
  const snapshot = {
    ownerUserId: activeUserId,
    selectedEventId,
    selectedStageId,
    stageTasksByEvent,
    eventsWithoutRoadbook,
    ownDrives,
    withdrawnStages,
  }
  void saving.save(() => saveWorkbenchSnapshot(snapshot))
}

/** The event that the app has selected by itself while roadbooks load. Until a tap confirms it, it may change again. */
export const proposal: { eventId: string | null } = { eventId: null }

type Selection = Partial<Pick<WorkbenchState, 'selectedEventId' | 'selectedStageId'>>

/**
 * The selection that a finished download asks for. Only the driver's own choice may end the track that is being
 * recorded, and another event or stage would.
 */
export function selectionAfterDownload(state: WorkbenchState, next: Selection): Selection {
  const leaves = (current: string | null, wanted: string | null = current) => current !== null && current !== wanted
  const endsTrack =
    leaves(state.selectedEventId, next.selectedEventId) || leaves(state.selectedStageId, next.selectedStageId)
  return endsTrack && doesSelectionEndDrive() ? {} : next
}
