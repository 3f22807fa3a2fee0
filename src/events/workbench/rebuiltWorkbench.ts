import type { MyEvent } from '../myEvents'
import { ROADBOOK_CACHE_SCHEMA_VERSION, type RoadbookDocument } from '../roadbook/roadbookDocument'
import { EMPTY_STAGE_PROGRESS, type StageTask } from '../stageTasks'
import { isEventExecutionBlocked } from '../statusLabels'
import { NOTHING_KEPT, type WorkbenchSnapshot } from './workbenchSnapshot'

/** The stage that is being run. */
export interface RunningStage {
  eventId: string
  stageId: string
}

/** Boxes of another schema can't be read; such a document is downloaded again. */
export const isReadable = (document: RoadbookDocument | null | undefined): document is RoadbookDocument =>
  document?.cacheSchemaVersion === ROADBOOK_CACHE_SCHEMA_VERSION

const FROM_ROADBOOK = 'cached'

/** A stage as far as its roadbook tells: without gates and without an assignment. @public */
export function taskFromRoadbook({ event, stage, roadbook, currentVersion }: RoadbookDocument): StageTask | null {
  if (!stage) return null
  const { id: versionId, versionNo, checksum, itemCount, publishedAt, createdAt } = currentVersion
  return {
    event: { id: event.eventId, name: event.name, isDemo: false },
    accessMode: event.memberRole === 'participant' ? 'participant' : 'admin_preview',
    stage,
    schedule: {
      id: `offline-${stage.id}`,
      name: '本地缓存',
      versionNo: 0,
      startTime: event.startTime || publishedAt || createdAt,
      status: FROM_ROADBOOK,
      startMode: 'fixed',
      rollingWindowFrom: null,
      rollingWindowTo: null,
    },
    assignment: null,
    roadbook: { roadbookId: roadbook.id, versionId, versionNo, checksum: checksum ?? '', itemCount, publishedAt },
    timeGates: {},
    clockOffsetMs: 0,
    myProgress: EMPTY_STAGE_PROGRESS,
  }
}

/** The stages that the server has listed before, and doesn't list in its latest answer, `sent`. */
export function withdrawnAfter(withdrawn: string[], known: StageTask[] = [], sent: StageTask[]): string[] {
  const listed = known.filter(({ schedule }) => schedule.status !== FROM_ROADBOOK).map(({ stage }) => stage.id)
  return [...new Set([...withdrawn, ...listed])].filter((id) => sent.every(({ stage }) => stage.id !== id))
}

/**
 * The events whose stages can't be run, with their status, after the server's latest list. It may list a cancelled event
 * no more.
 */
export function blockedAfter(blocked: Record<string, string>, sent: MyEvent[]): Record<string, string> {
  const isSent = (id: string) => sent.some(({ eventId }) => String(eventId) === id)
  return Object.fromEntries([
    ...Object.entries(blocked).filter(([id]) => !isSent(id)),
    ...sent.filter(({ status }) => isEventExecutionBlocked(status)).map(({ eventId, status }) => [eventId, status]),
  ])
}

/** A roadbook may have been written while its event was a draft, and hears of no cancellation. */
const storedStatus = ({ eventId, status }: Pick<MyEvent, 'eventId' | 'status'>, blocked: Record<string, string>) =>
  blocked[eventId] ?? (isEventExecutionBlocked(status) ? 'published' : status)

/** The workbench as it can be known without network. */
export function rebuildWorkbench(
  documents: RoadbookDocument[],
  snapshot: WorkbenchSnapshot | null,
  running: RunningStage | null,
) {
  const events = new Map<string, MyEvent>()
  const roadbookCache: Record<string, RoadbookDocument> = {}
  const stageRoadbookCache: Record<string, RoadbookDocument> = {}
  const { withdrawnStages, blockedEvents, eventsWithoutRoadbook, ownDrives, ...kept } = snapshot ?? NOTHING_KEPT
  const stageTasksByEvent = { ...kept.stageTasksByEvent }

  for (const document of documents.filter(isReadable)) {
    const { eventId } = document.event
    // Only the server's tasks tell.
    const isDemo = stageTasksByEvent[eventId]?.some((task) => task.event.isDemo) ?? false
    events.set(eventId, { ...document.event, status: storedStatus(document.event, blockedEvents), isDemo })
    const offlineTask = taskFromRoadbook(document)
    if (!offlineTask) {
      roadbookCache[eventId] = document
      continue
    }
    const { id: stageId } = offlineTask.stage
    stageRoadbookCache[stageId] = document
    const tasks = stageTasksByEvent[eventId] ?? []
    const isKnown = tasks.some((task) => task.stage.id === stageId) || withdrawnStages.includes(stageId)
    stageTasksByEvent[eventId] = isKnown ? tasks : [...tasks, offlineTask]
  }

  return {
    eventsStatus: events.size > 0 ? ('ready' as const) : ('idle' as const),
    events: [...events.values()],
    ...selectionOf([...events.keys()], stageRoadbookCache, snapshot, running),
    roadbookCache,
    stageRoadbookCache,
    stageTasksByEvent,
    eventsWithoutRoadbook,
    ownDrives,
    withdrawnStages,
    blockedEvents,
  }
}

function selectionOf(
  eventIds: string[],
  stageRoadbooks: Record<string, RoadbookDocument>,
  snapshot: WorkbenchSnapshot | null,
  running: RunningStage | null,
) {
  const runningEventId = running && eventIds.includes(running.eventId) ? running.eventId : null
  // An event without a roadbook is chosen as well: a drive goes on under it after a restart without network.
  const chosenEventId = runningEventId ?? snapshot?.selectedEventId ?? null
  const selectedStageId =
    [running?.stageId, snapshot?.selectedStageId].find((stageId) => stageId && stageRoadbooks[stageId]) ??
    // The roadbook of one event must not stand beside another.
    Object.values(stageRoadbooks).find(({ event }) => !chosenEventId || event.eventId === chosenEventId)?.stage?.id ??
    null
  const stageEventId = selectedStageId ? stageRoadbooks[selectedStageId]?.event.eventId : null
  return { selectedStageId, selectedEventId: chosenEventId ?? stageEventId ?? eventIds[0] ?? null }
}
