import { create } from 'zustand'
import { createSeenList } from '@/session/seenList'
import { currentAccessToken, isOthersSession, signedInUserId } from '@/session/signedInUser'
import type { ResultsOverviewEvent } from './resultRecords'
import { fetchResultsOverview } from './resultsApi'
import { currentResultKey, publishedResultKeys } from './resultsHeadline'

interface ResultsSeen {
  overview: ResultsOverviewEvent[]
  /** Keys of seen results, newest first; null until they are known. */
  seen: string[] | null
  /** Whose they are. */
  userId: string | null
}

interface ResultsSeenStore extends ResultsSeen {
  /** Never rejects; after a failure what was there stays. */
  refresh: (accessToken: string, userId: string) => Promise<void>
  /** For the total of the event without a stage. Call it when the result is shown. */
  markSeen: (eventId: string, stageId: string | null) => void
  reset: () => void
}

const NOTHING: ResultsSeen = { overview: [], seen: null, userId: null }

const seenListOf = (userId: string) => createSeenList(`ranvik-results-seen-${userId}`)

/** Which published results the user hasn't looked at yet. */
export const useResultsSeenStore = create<ResultsSeenStore>()((set, get) => {
  let started = 0
  /** The refresh whose answer is shown; the answers of earlier ones come too late. */
  let shown = 0
  /** What was seen while a refresh was reading the stored list. */
  let marked: string[] = []

  function forget() {
    shown = started
    marked = []
    set(NOTHING)
  }

  function mark(eventId: string, stageId: string | null) {
    const { overview, seen, userId } = get()
    const key = currentResultKey(overview, eventId, stageId)
    if (userId === null || key === null || seen?.includes(key)) return
    marked = [key, ...marked]
    set({ seen: [key, ...(seen ?? [])] })
    void seenListOf(userId).mark(key)
  }

  return {
    ...NOTHING,

    async refresh(accessToken, userId) {
      const before = get().userId
      if (before !== null && before !== userId) forget()
      started += 1
      const own = started
      const overview = await fetchResultsOverview(accessToken).catch(() => null)
      if (!overview || own <= shown || isOthersSession(userId)) return
      const list = seenListOf(userId)
      // Who begins to use the app isn't told that the results of last year are new.
      if (await list.isFresh()) await list.markMany(publishedResultKeys(overview))
      const stored = (await list.load()) ?? []
      if (own <= shown || isOthersSession(userId)) return
      shown = own
      set({ overview, seen: [...new Set([...marked, ...stored])], userId })
    },

    markSeen(eventId, stageId) {
      mark(eventId, stageId)
      // The result may be newer than the overview, which then would call it new when it comes.
      const userId = signedInUserId()
      const token = currentAccessToken()
      if (userId === null || token === null) return
      void get()
        .refresh(token, userId)
        .then(() => {
          if (get().userId === userId) mark(eventId, stageId)
        })
    },

    reset: forget,
  }
})
