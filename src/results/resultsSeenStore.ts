import { create } from '@/platform/store'
import { ask, type Question, RARELY_MS } from '@/server/answers'
import type { SignedInUser } from '@/session/authSession'
import { createSeenList } from '@/session/seenList'
import { currentAccessToken, signedInUserId } from '@/session/signedInUser'
import type { ResultsOverviewEvent } from './resultRecords'
import { fetchResultsOverview } from './resultsApi'
import { currentResultKey, publishedResultKeys } from './resultsHeadline'

interface ResultsSeen {
  overview: ResultsOverviewEvent[]
  /** Keys of seen results, newest first; null until they are known. */
  seen: string[] | null
  /** The user whose results these are. */
  userId: string | null
}

interface ResultsSeenStore extends ResultsSeen {
  /** Never rejects; after a failure what was there stays. */
  refresh: (accessToken: string, userId: string) => Promise<void>
  /** To be called when a result is shown: that of a stage, or without one the event's total. */
  markSeen: (eventId: string, stageId: string | null) => void
  reset: () => void
}

const NOTHING: ResultsSeen = { overview: [], seen: null, userId: null }

const seenListOf = (userId: string) => createSeenList(`ranvik-results-seen-${userId}`)

interface OverviewAndSeen {
  overview: ResultsOverviewEvent[]
  stored: string[]
}

/** All results of the user, with those that this phone knows as seen. */
export const resultsOverviewOf = ({ userId, accessToken }: SignedInUser): Question<OverviewAndSeen> => ({
  key: 'results-overview',
  whose: userId,
  load: async () => {
    const overview = await fetchResultsOverview(accessToken)
    const list = seenListOf(userId)
    // A new user isn't told that the results of last year are new.
    if (await list.isFresh()) await list.markMany(publishedResultKeys(overview))
    return { overview, stored: (await list.load()) ?? [] }
  },
  show: ({ overview, stored }) => {
    const { seen, userId: before } = useResultsSeenStore.getState()
    // Some may have been seen while the stored list was being read.
    const known = before === userId ? (seen ?? []) : []
    useResultsSeenStore.setState({ overview, seen: [...new Set([...known, ...stored])], userId })
  },
  // The list of a driver of some years is long, and a notice tells of each new result.
  everyMs: 2 * RARELY_MS,
})

/** Which published results the user hasn't looked at yet. */
export const useResultsSeenStore = create<ResultsSeenStore>()((set, get) => {
  function mark(eventId: string, stageId: string | null) {
    const { overview, seen, userId } = get()
    const key = currentResultKey(overview, eventId, stageId)
    if (userId === null || key === null || seen?.includes(key)) return
    set({ seen: [key, ...(seen ?? [])] })
    void seenListOf(userId).mark(key)
  }

  return {
    ...NOTHING,

    async refresh(accessToken, userId) {
      const before = get().userId
      if (before !== null && before !== userId) set(NOTHING)
      await ask(resultsOverviewOf({ userId, accessToken })).catch(() => {})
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

    reset: () => set(NOTHING),
  }
})
