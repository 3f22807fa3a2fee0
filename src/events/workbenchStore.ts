import { create } from 'zustand'
import { errorText } from '@/frame/apiRequest'
import { isDriveRecorded } from '@/frame/recordedDrive'
import { fetchMyEvents, type MyEvent } from './myEvents'
import { loadWorkbenchSnapshot, saveWorkbenchSnapshot } from './workbenchSnapshot'

interface WorkbenchState {
  /** What was stored for `activeUserId` has been read. */
  cacheHydrated: boolean
  activeUserId: string | null
  eventsStatus: 'idle' | 'loading' | 'ready' | 'error'
  eventsError: string | null
  events: MyEvent[]
  selectedEventId: string | null
}

interface WorkbenchActions {
  /** Restores the user's selection, so that a drive goes on under its event before the network answers. */
  hydrate(userId: string): Promise<void>
  loadEvents(token: string): Promise<void>
  selectEvent(eventId: string): void
  reset(): void
}

const INITIAL_WORKBENCH: WorkbenchState = {
  cacheHydrated: false,
  activeUserId: null,
  eventsStatus: 'idle',
  eventsError: null,
  events: [],
  selectedEventId: null,
}

/** The one holder of the signed-in user's events and of the selected one. */
export const useWorkbenchStore = create<WorkbenchState & WorkbenchActions>((set, get) => {
  // Raised by a reset and a new user: answers that were asked for before it are dropped.
  let generation = 0

  function persist() {
    const { activeUserId, selectedEventId } = get()
    if (!activeUserId) return
    const snapshot = { ownerUserId: activeUserId, selectedEventId, selectedStageId: null, stageTasksByEvent: {} }
    saveWorkbenchSnapshot(snapshot).catch(() => {})
  }

  return {
    ...INITIAL_WORKBENCH,
    async hydrate(userId) {
      if (get().cacheHydrated && get().activeUserId === userId) return
      const current = ++generation
      const snapshot = await loadWorkbenchSnapshot(userId)
      if (current !== generation) return
      set({
        ...INITIAL_WORKBENCH,
        cacheHydrated: true,
        activeUserId: userId,
        selectedEventId: snapshot?.selectedEventId ?? null,
      })
    },
    async loadEvents(token) {
      const current = generation
      set({ eventsStatus: 'loading', eventsError: null })
      try {
        const events = await fetchMyEvents(token)
        if (current !== generation) return
        const { selectedEventId } = get()
        const isListed = events.some(({ eventId }) => eventId === selectedEventId)
        // Another selection would end the track that is being recorded, perhaps on the last kilometres of a closed event.
        const stays = isListed || (selectedEventId !== null && isDriveRecorded())
        set({ eventsStatus: 'ready', events, selectedEventId: stays ? selectedEventId : (events[0]?.eventId ?? null) })
        persist()
      } catch (error) {
        if (current !== generation) return
        set({ eventsStatus: 'error', eventsError: errorText(error, '活动列表加载失败。') })
      }
    },
    selectEvent(selectedEventId) {
      set({ selectedEventId })
      persist()
    },
    reset() {
      generation += 1
      set(INITIAL_WORKBENCH)
    },
  }
})
