import { doesSelectionEndDrive } from '@/capture/recordedDrive'
import { untilSaved } from '@/platform/storage/unsaved'
import { create } from '@/platform/store'
import type { MyEvent } from '../myEvents'
import type { PublicEvent } from '../publicEvents'
import type { RoadbookDocument } from '../roadbook/roadbookDocument'
import type { StageTask } from '../stageTasks'
import type { StartTimeChange } from '../startTimeChanges'
import { NOTHING_KEPT, saveWorkbenchSnapshot } from './workbenchSnapshot'

type ListStatus = 'idle' | 'loading' | 'ready' | 'error'

const INITIAL_WORKBENCH = {
  ...NOTHING_KEPT,
  /** What was stored for `activeUserId` has been read. */
  cacheHydrated: false,
  activeUserId: null as string | null,
  eventsStatus: 'idle' as ListStatus,
  eventsError: null as string | null,
  events: [] as MyEvent[],
  /** The user's run and files have been read, so that the server's events may take the place of the stored ones. */
  mayEventsCome: false,
  publicEventsStatus: 'idle' as ListStatus,
  publicEventsError: null as string | null,
  publicEvents: [] as PublicEvent[],
  /** For the roadbooks of events and of stages alike. */
  roadbookStatus: 'idle' as 'idle' | 'downloading' | 'error',
  roadbookError: null as string | null,
  downloadingEventId: null as string | null,
  downloadingStageId: null as string | null,
  /** Roadbooks of whole events, by event. */
  roadbookCache: {} as Record<string, RoadbookDocument>,
  /** Roadbooks of single stages, by stage. */
  stageRoadbookCache: {} as Record<string, RoadbookDocument>,
  stageTasksStatus: 'idle' as ListStatus,
  stageTasksError: null as string | null,
  startTimeChanges: {} as Record<string, StartTimeChange[]>,
}

export type WorkbenchState = typeof INITIAL_WORKBENCH

export const workbenchState = create<WorkbenchState>(() => INITIAL_WORKBENCH)

// Raised whenever the store is cleared: what was asked for before belongs to another user, or to nobody.
let generation = 0

/** To be asked after each wait: whether the store still holds the data of the user for whom the work began. */
export function sameUserAsNow(): () => boolean {
  const current = generation
  return () => current === generation
}

/** Forgets the user. The public events belong to nobody, and stay. */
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
  const state = workbenchState.getState()
  const { activeUserId } = state
  if (activeUserId) void saving.save(() => saveWorkbenchSnapshot({ ownerUserId: activeUserId, ...state }))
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
