import { doesSelectionEndDrive } from '@/capture/recordedDrive'
import { phaseOfLiveTrack } from '@/capture/track/trackBinding'
import { now } from '@/platform/clock'
import { severalAtOnce } from '@/platform/turns'
import { isNotFound } from '@/server/meaning'
import { groupHomeEvents, type HomeEvent, homeGroupOf, isCancelled } from '../eventGroups'
import type { MyEvent } from '../myEvents'
import { inTurn, ownDownload } from '../roadbook/downloadOrder'
import { fetchCurrentRoadbook } from '../roadbook/roadbookApi'
import { loadDownloadedRoadbook, saveDownloadedRoadbook } from '../roadbook/roadbookCache'
import type { RoadbookDocument } from '../roadbook/roadbookDocument'
import { cacheOwner, showStored } from './hydration'
import { isReadable } from './rebuiltWorkbench'
import { persistWorkbench, proposal, sameUserAsNow, workbenchState } from './workbenchState'

// The roadbooks of whole events are fetched unasked. After two seasons most events are over, and their hundreds of
// pictures must not come before today's.

const { getState, setState } = workbenchState

export type Roadbooks = Record<string, RoadbookDocument>

const AT_A_TIME = 2

/** `current` with what was `found`, except where something was downloaded since `before`. */
export const withFound = (current: Roadbooks, before: Roadbooks, found: Roadbooks): Roadbooks => ({
  ...current,
  ...Object.fromEntries(Object.entries(found).filter(([id]) => current[id] === before[id])),
})

export const isOver = (event: HomeEvent) => ['ended', 'archived'].includes(homeGroupOf(event, { now: now() }))

/** The event that the driver has chosen, then those that come next, and last those that were cancelled. */
function inOrder(events: MyEvent[]): { next: MyEvent[]; over: MyEvent[] } {
  const { ongoing, upcoming, ended, archived } = groupHomeEvents(events, { now: now() })
  const { selectedEventId } = getState()
  const isChosen = ({ eventId }: MyEvent) => eventId === selectedEventId && eventId !== proposal.eventId
  const rank = (event: MyEvent) => (isChosen(event) ? 0 : 1 + Number(isCancelled(event)))
  const over = [...ended, ...archived]
  return {
    next: [...over.filter(isChosen), ...ongoing, ...upcoming].sort((a, b) => rank(a) - rank(b)),
    over: over.filter((event) => !isChosen(event)),
  }
}

/** The events are ready when those that are still to be driven have their roadbooks; the others' follow one by one. */
export async function bringRoadbooks(accessToken: string, events: MyEvent[]): Promise<void> {
  const isCurrent = sameUserAsNow()
  const userId = await cacheOwner()
  const { next, over } = inOrder(events)
  const bring = async (some: MyEvent[], atATime: number, mayMove: boolean) => {
    const before = getState().roadbookCache
    const found: Roadbooks = {}
    const turn = severalAtOnce(atATime)
    const load = async (event: MyEvent) => {
      const roadbook = isCurrent() ? await eventRoadbook(accessToken, event, userId) : null
      if (roadbook) found[event.eventId] = roadbook
    }
    await Promise.all(some.map((event) => turn(() => load(event))))
    if (isCurrent()) showFound(withFound(getState().roadbookCache, before, found), mayMove)
  }
  await bring(next, AT_A_TIME, true)
  await bring(over, 1, false)
  if (isCurrent()) proposal.eventId = null
}

/** `mayMove`: an event that the app has proposed gives way to another one although it has a roadbook. */
function showFound(roadbookCache: Roadbooks, mayMove: boolean): void {
  const { events, selectedEventId } = getState()
  const isProposed = selectedEventId !== null && proposal.eventId === selectedEventId && !doesSelectionEndDrive()
  const isOpen = isProposed && (mayMove || !roadbookCache[selectedEventId])
  const chosen = eventToSelect(events, roadbookCache, isOpen ? null : selectedEventId)
  if (isOpen) proposal.eventId = chosen
  setState({ eventsStatus: 'ready', eventsError: null, selectedEventId: chosen, roadbookCache })
  persistWorkbench()
}

/** The selected event, or when the user has it no longer, the first one with a roadbook. */
export function eventToSelect(events: MyEvent[], roadbooks: Roadbooks, selected: string | null): string | null {
  // Another selection would end the track that is being recorded, perhaps on the last kilometres of a closed event; and a
  // crew that was checked for a cancelled one still has to read so when the server lists it no more.
  const isInUse = doesSelectionEndDrive() || ['checked', 'driven'].includes(phaseOfLiveTrack())
  const stays = selected !== null && (isInUse || events.some(({ eventId }) => eventId === selected))
  if (stays) return selected
  return (events.find(({ eventId }) => roadbooks[eventId]) ?? events[0])?.eventId ?? null
}

/** Not every event has a roadbook of its own, so a refusal is no failure. */
async function eventRoadbook(accessToken: string, event: MyEvent, userId?: string): Promise<RoadbookDocument | null> {
  const { eventId } = event
  const stored = getState().roadbookCache[eventId] ?? (await loadDownloadedRoadbook(eventId, userId))
  if (isReadable(stored)) return stored
  const isForLater = isOver(event)
  if (isForLater && getState().eventsWithoutRoadbook.includes(eventId)) return stored
  const order = ownDownload(isForLater)
  try {
    const fetched = await inTurn(order, () => fetchCurrentRoadbook(accessToken, eventId))
    const saved = await saveDownloadedRoadbook(fetched, userId, { order })
    await showStored('roadbookCache', eventId, saved, userId)
    return saved
  } catch (error) {
    if (isForLater && isNotFound(error)) remember(eventId, userId)
    return stored
  }
}

const remember = (eventId: string, userId?: string) =>
  setState(({ activeUserId, eventsWithoutRoadbook }) =>
    activeUserId === userId ? { eventsWithoutRoadbook: [...eventsWithoutRoadbook, eventId] } : {},
  )
