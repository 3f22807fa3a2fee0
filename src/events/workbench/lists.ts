import { listUnsentTracks } from '@/capture/parked/unsentTracks'
import { drivenRoadbookVersion } from '@/capture/recordedDrive'
import { ask, askOnce, type Question, RARELY_MS } from '@/server/answers'
import { errorText } from '@/server/apiRequest'
import { signedInUserId } from '@/session/signedInUser'
import { timeOf } from '@/ui/texts/localTime'
import { fetchMyEvents, type MyEvent } from '../myEvents'
import { fetchPublicEvents, type PublicEvent } from '../publicEvents'
import { loadDownloadedStageRoadbook } from '../roadbook/roadbookCache'
import { fetchStageTasks, type StageTask } from '../stageTasks'
import { detectStartTimeChanges } from '../startTimeChanges'
import { bringRoadbooks, eventToSelect, type Roadbooks, withFound } from './eventRoadbooks'
import { cacheOwner } from './hydration'
import { isUnderWay, type OwnDrives, stillToBeHeard, withOwnDrives, withoutKnown } from './ownDrives'
import { blockedAfter, isReadable, withdrawnAfter } from './rebuiltWorkbench'
import { persistWorkbench, proposal, sameUserAsNow, type WorkbenchState, workbenchState } from './workbenchState'

const { getState, setState } = workbenchState

/** The store belongs to another user by now. */
const LEFT = new Error('已换用户。')

/** Asks for the user's events. Each answer goes into the store: so a registration leads to the list of events. */
export const myEventsOf = (accessToken: string): Question<MyEvent[]> => ({
  key: 'my-events',
  whose: signedInUserId(),
  load: async () => {
    const isCurrent = sameUserAsNow()
    const [events] = await Promise.all([fetchMyEvents(accessToken), cacheOwner()])
    if (!isCurrent()) throw LEFT
    return events
  },
  show: (events) => {
    const { events: known, eventsStatus } = getState()
    showEvents(events)
    const isNew = ({ eventId }: MyEvent) => !known.some((event) => event.eventId === eventId)
    // While `loadEvents` runs, it brings the roadbooks itself.
    if (eventsStatus !== 'loading') void bringRoadbooks(accessToken, events.filter(isNew))
  },
})

/** Loads the user's events, and the roadbook of each that has none on the phone. */
export async function loadEvents(accessToken: string): Promise<void> {
  const isCurrent = sameUserAsNow()
  setState({
    eventsStatus: 'loading',
    eventsError: null,
    mayEventsCome: true,
    roadbookStatus: 'idle',
    roadbookError: null,
    downloadingEventId: null,
  })
  try {
    await bringRoadbooks(accessToken, await ask(myEventsOf(accessToken)))
  } catch (error) {
    if (isCurrent()) setState({ eventsStatus: 'error', eventsError: errorText(error, '活动列表加载失败。') })
  }
}

/** Before their roadbooks: those can take minutes on a weak network, and nobody should wait for them to start a drive. */
function showEvents(events: MyEvent[]): void {
  const { selectedEventId: chosen, roadbookCache } = getState()
  const proposed = eventToSelect(events, roadbookCache, chosen)
  const isMoved = proposed !== chosen
  if (isMoved) proposal.eventId = proposed
  setState({
    events,
    selectedEventId: proposed,
    // A stage of the event before must not start under the name of this one.
    ...(isMoved && chosen !== null && { selectedStageId: null }),
    blockedEvents: blockedAfter(getState().blockedEvents, events),
  })
  // A drive may begin now, and goes on under this event should the app be killed before the roadbooks are there.
  persistWorkbench()
}

/** The public events belong to nobody, so their answer also counts after a reset. */
export const PUBLIC_EVENTS: Question<PublicEvent[]> = {
  key: 'public-events',
  whose: null,
  load: fetchPublicEvents,
  show: (publicEvents) => setState({ publicEvents, publicEventsStatus: 'ready', publicEventsError: null }),
  moments: (events) =>
    events.flatMap((event) => [timeOf(event.registrationStartTime), timeOf(event.registrationEndTime)]),
  everyMs: RARELY_MS,
}

export async function loadPublicEvents(): Promise<void> {
  setState({ publicEventsStatus: 'loading', publicEventsError: null })
  try {
    await askOnce(PUBLIC_EVENTS)
  } catch (error) {
    const publicEventsError = errorText(error, '公开活动列表加载失败。')
    setState({ publicEvents: [], publicEventsStatus: 'error', publicEventsError })
  }
}

/** The stages of an event, each with the roadbook that the phone has of it. */
interface FoundTasks {
  tasks: StageTask[]
  before: Roadbooks
  found: Roadbooks
}

/** The stages whose finish is still on its way to the server. */
const owedStages = (): string[] =>
  listUnsentTracks().flatMap(({ stageId, owesFinish }) => (owesFinish && stageId ? [stageId] : []))

/** A stage that is being driven stays in its place in the list to its end, though the organiser has taken it out. */
function withDriven(sent: StageTask[], ownDrives: OwnDrives, known: StageTask[] = []): StageTask[] {
  const tasks = [...sent]
  const isListed = ({ stage }: StageTask) => tasks.some((task) => task.stage.id === stage.id)
  // Of another phone's run nobody tells the end any more. Who is on the next stage has ended it.
  const isOnNext = sent.some(({ myProgress }) => myProgress.trackStatus === 'running')
  const isDriven = (task: StageTask) =>
    isOnNext ? drivenRoadbookVersion(task.stage.id) !== null : isUnderWay(task, ownDrives)
  known.forEach((task, index) => {
    const place = known.slice(0, index).filter(isListed).length
    if (isDriven(task) && !isListed(task)) tasks.splice(place, 0, task)
  })
  return tasks
}

export const stageTasksOf = (accessToken: string, eventId: string): Question<FoundTasks> => ({
  key: `stage-tasks ${eventId}`,
  whose: signedInUserId(),
  load: async () => {
    const isCurrent = sameUserAsNow()
    const [tasks, userId] = await Promise.all([fetchStageTasks(accessToken, eventId), cacheOwner()])
    const before = getState().stageRoadbookCache
    const found: Roadbooks = {}
    const load = async ({ stage, roadbook }: StageTask) => {
      const stored = before[stage.id] ?? (await loadDownloadedStageRoadbook(eventId, stage.id, userId))
      if (isReadable(stored) && stored.currentVersion.id === roadbook.versionId) found[stage.id] = stored
    }
    await Promise.all(tasks.map(load))
    if (!isCurrent()) throw LEFT
    return { tasks, before, found }
  },
  show: ({ tasks: sent, before, found }) => {
    setState(({ stageTasksByEvent, startTimeChanges, stageRoadbookCache, ...state }): Partial<WorkbenchState> => {
      const known = stageTasksByEvent[eventId]
      const owed = owedStages()
      const ownDrives = withoutKnown(state.ownDrives, sent, owed)
      const tasks = withOwnDrives(withDriven(sent, ownDrives, known), stillToBeHeard(ownDrives, owed), known)
      const changes = detectStartTimeChanges(known ?? null, tasks, startTimeChanges[eventId])
      return {
        stageTasksStatus: 'ready',
        stageTasksError: null,
        stageTasksByEvent: { ...stageTasksByEvent, [eventId]: tasks },
        startTimeChanges: { ...startTimeChanges, [eventId]: changes },
        ownDrives,
        withdrawnStages: withdrawnAfter(state.withdrawnStages, known, sent),
        stageRoadbookCache: withFound(stageRoadbookCache, before, found),
      }
    })
    persistWorkbench()
  },
  moments: ({ tasks }) => tasks.map(({ schedule }) => timeOf(schedule.startTime)),
})

export async function loadStageTasks(accessToken: string, eventId: string): Promise<void> {
  const isCurrent = sameUserAsNow()
  setState({ stageTasksStatus: 'loading', stageTasksError: null })
  try {
    await ask(stageTasksOf(accessToken, eventId))
  } catch (error) {
    if (isCurrent()) setState({ stageTasksStatus: 'error', stageTasksError: errorText(error, '赛段任务加载失败。') })
  }
}
