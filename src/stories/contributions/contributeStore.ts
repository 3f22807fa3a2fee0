import { create } from 'zustand'
import { now } from '@/platform/clock'
import { readSecret, writeSecret } from '@/platform/storage/secureStore'
import { errorText } from '@/server/apiRequest'
import { isFields, parseJson } from '@/server/readers'
import type { SignedInUser } from '@/session/authSession'
import { changedSubmissions, marksOf, type SubmissionMarks } from './reviewState'
import type { RouteSubmissionList } from './routeSubmission'
import { fetchMySubmissions } from './submissionApi'

interface Held {
  list: RouteSubmissionList | null
  status: 'idle' | 'loading' | 'ready' | 'error'
  error: string | null
  /** Null until they are read. */
  marks: SubmissionMarks | null
  /** ms since the epoch, of the last success */
  loadedAt: number
}

interface ContributeStore extends Held {
  /** Whose contributions are held. Signing out doesn't empty the store. */
  userId: string | null
  /** Without `force` at most once in two minutes. Never rejects. */
  load(request: SignedInUser & { force?: boolean }): Promise<void>
  markAllSeen(): void
}

const NOTHING: Held = { list: null, status: 'idle', error: null, marks: null, loadedAt: 0 }
const FRESH_MS = 120_000

const marksKey = (userId: string) => `ranvik-route-submission-marks-${userId.replace(/[^A-Za-z0-9_.-]/g, '')}`

async function readMarks(userId: string): Promise<SubmissionMarks> {
  const marks = parseJson(await readSecret(marksKey(userId)).catch(() => null))
  return isFields(marks) ? (marks as SubmissionMarks) : {}
}

/** The user's contributions under review, and what of them the user knows. */
export const useContributeStore = create<ContributeStore>()((set, get) => {
  /** Of one user: another one's doesn't wait for it, and its late answer isn't shown to them. */
  let running: { userId: string; done: Promise<void> } | null = null

  async function fetchList({ userId, accessToken }: SignedInUser): Promise<void> {
    const show = (changes: Partial<Held>) => {
      if (get().userId === userId) set(changes)
    }
    if (get().marks === null) {
      const marks = await readMarks(userId)
      if (get().marks === null) show({ marks })
    }
    show({ status: 'loading', error: null })
    try {
      const list = await fetchMySubmissions(accessToken)
      show({ list, status: 'ready', loadedAt: now() })
    } catch (error) {
      show({ status: 'error', error: errorText(error, '投稿加载失败，请稍后再试。') })
    }
  }

  return {
    userId: null,
    ...NOTHING,

    load: ({ userId, accessToken, force = false }) => {
      if (running?.userId === userId && get().userId === userId) return running.done
      if (get().userId !== userId) set({ ...NOTHING, userId })
      else if (!force && Math.abs(now() - get().loadedAt) < FRESH_MS) return Promise.resolve()
      const own = { userId, done: fetchList({ userId, accessToken }) }
      running = own
      return own.done.finally(() => {
        if (running === own) running = null
      })
    },

    markAllSeen: () => {
      const { list, userId } = get()
      if (!list || !userId) return
      const marks = marksOf(list.items)
      set({ marks })
      void writeSecret(marksKey(userId), JSON.stringify(marks)).catch(() => {})
    },
  }
})

/** Whether something was reviewed that its writer hasn't seen. Ask for the signed-in user's store alone. */
export const hasContributeNews = ({ list, marks }: Pick<ContributeStore, 'list' | 'marks'>): boolean =>
  list !== null && marks !== null && changedSubmissions(list.items, marks).length > 0
