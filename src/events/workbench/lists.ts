import { doesSelectionEndDrive } from '@/capture/recordedDrive'
import { now } from '@/platform/clock'
import { errorText } from '@/server/apiRequest'
import { fetchMyEvents, type MyEvent } from '../myEvents'
import { fetchPublicEvents } from '../publicEvents'
import { fetchCurrentRoadbook } from '../roadbook/roadbookApi'
import { loadDownloadedRoadbook, loadDownloadedStageRoadbook, saveDownloadedRoadbook } from '../roadbook/roadbookCache'
import type { RoadbookDocument } from '../roadbook/roadbookDocument'
import { fetchStageTasks } from '../stageTasks'
import { detectStartTimeChanges } from '../startTimeChanges'
import { cacheOwner, showStored } from './hydration'
import { isReadable } from './rebuiltWorkbench'
import { persistWorkbench, proposal, sameUserAsNow, type WorkbenchState, workbenchState } from './workbenchState'

const { getState, setState } = workbenchState

type Roadbooks = Record<string, RoadbookDocument>

/** `found` in its place, except where `current` holds what was downloaded since `before`. */
const withFound = (current: Roadbooks, before: Roadbooks, found: Roadbooks): Roadbooks => ({
  ...current,
  ...Object.fromEntries(Object.entries(found).filter(([id]) => current[id] === before[id])),
})

/** Loads the user's events, and the roadbook of each that has none on the phone. */
export async function loadEvents(accessToken: string): Promise<void> {
  const isCurrent = sameUserAsNow()
  setState({
    eventsStatus: 'loading',
    eventsError: null,
    eventsAskedAt: now(),
    roadbookStatus: 'idle',
    roadbookError: null,
    downloadingEventId: null,
  })
  try {
    const [events, userId] = await Promise.all([fetchMyEvents(accessToken), cacheOwner()])
    if (!isCurrent()) return
    // Their roadbooks can take minutes on a weak network, and nobody should have to wait for them to start a drive.
    const { selectedEventId: chosen, roadbookCache: before } = getState()
    const proposed = eventToSelect(events, before, chosen)
    proposal.eventId = proposed === chosen ? null : proposed
    setState({ events, selectedEventId: proposed })
    // A drive may begin now, and goes on under this event should the app be killed before the roadbooks are there.
    persistWorkbench()
    const found: Roadbooks = {}
    const load = async ({ eventId }: MyEvent) => {
      const roadbook = await eventRoadbook(accessToken, eventId, userId)
      if (roadbook) found[eventId] = roadbook
    }
    await Promise.all(events.map(load))
    if (!isCurrent()) return
    const { selectedEventId, roadbookCache } = getState()
    const roadbooks = withFound(roadbookCache, before, found)
    const isOpen = proposal.eventId !== null && proposal.eventId === selectedEventId && !doesSelectionEndDrive()
    setState({
      eventsStatus: 'ready',
      eventsError: null,
      selectedEventId: eventToSelect(events, roadbooks, isOpen ? null : selectedEventId),
      roadbookCache: roadbooks,
    })
    proposal.eventId = null
    persistWorkbench()
  } catch (error) {
    if (isCurrent()) setState({ eventsStatus: 'error', eventsError: errorText(error, '活动列表加载失败。') })
  }
}

/** The user has signed up for an event: whatever shows theirs next has to ask again. */
export const expectNewEvent = (): void => setState({ eventsAskedAt: 0 })

/** The selected event, or when the user has it no longer, the first one with a roadbook. */
function eventToSelect(events: MyEvent[], roadbooks: Roadbooks, selected: string | null): string | null {
  // Another selection would end the track that is being recorded, perhaps on the last kilometres of a closed event.
  const stays = selected !== null && (doesSelectionEndDrive() || events.some(({ eventId }) => eventId === selected))
  if (stays) return selected
  return (events.find(({ eventId }) => roadbooks[eventId]) ?? events[0])?.eventId ?? null
}

/** Not every event has a roadbook of its own, so a refusal is no failure. */
async function eventRoadbook(accessToken: string, eventId: string, userId?: string): Promise<RoadbookDocument | null> {
  const stored = getState().roadbookCache[eventId] ?? (await loadDownloadedRoadbook(eventId, userId))
  if (isReadable(stored)) return stored
  try {
    const saved = await saveDownloadedRoadbook(await fetchCurrentRoadbook(accessToken, eventId), userId)
    await showStored('roadbookCache', eventId, saved, userId)
    return saved
  } catch {
    return stored
  }
}

/** They belong to nobody, so their answer also counts after a reset. */
export async function loadPublicEvents(): Promise<void> {
  if (getState().publicEventsStatus === 'loading') return
  setState({ publicEventsStatus: 'loading', publicEventsError: null })
  try {
    setState({ publicEvents: await fetchPublicEvents(), publicEventsStatus: 'ready', publicEventsError: null })
  } catch (error) {
    const publicEventsError = errorText(error, '公开活动列表加载失败。')
    setState({ publicEvents: [], publicEventsStatus: 'error', publicEventsError })
  }
}

export async function loadStageTasks(accessToken: string, eventId: string): Promise<void> {
  const isCurrent = sameUserAsNow()
  setState({ stageTasksStatus: 'loading', stageTasksError: null })
  try {
    const [tasks, userId] = await Promise.all([fetchStageTasks(accessToken, eventId), cacheOwner()])
    const before = getState().stageRoadbookCache
    const found: Roadbooks = {}
    const load = async ({ stage, roadbook }: (typeof tasks)[number]) => {
      const stored = before[stage.id] ?? (await loadDownloadedStageRoadbook(eventId, stage.id, userId))
      if (isReadable(stored) && stored.currentVersion.id === roadbook.versionId) found[stage.id] = stored
    }
    await Promise.all(tasks.map(load))
    if (!isCurrent()) return
    setState(({ stageTasksByEvent, startTimeChanges, stageRoadbookCache }): Partial<WorkbenchState> => {
      const changes = detectStartTimeChanges(stageTasksByEvent[eventId] ?? null, tasks, startTimeChanges[eventId])
      return {
        stageTasksStatus: 'ready',
        stageTasksError: null,
        stageTasksByEvent: { ...stageTasksByEvent, [eventId]: tasks },
        startTimeChanges: { ...startTimeChanges, [eventId]: changes },
        stageRoadbookCache: withFound(stageRoadbookCache, before, found),
      }
    })
    persistWorkbench()
  } catch (error) {
    if (isCurrent()) setState({ stageTasksStatus: 'error', stageTasksError: errorText(error, '赛段任务加载失败。') })
  }
}
