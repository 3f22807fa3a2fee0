import { monotonicNow } from '@/platform/monotonicClock'
import { plainId } from '@/platform/storage/plainId'
import { readSecret, writeSecret } from '@/platform/storage/secureStore'
import { create } from '@/platform/store'
import { ask, askOnce, type Question } from '@/server/answers'
import { errorText } from '@/server/apiRequest'
import { isFields, parseJson } from '@/server/readers'
import type { SignedInUser } from '@/session/authSession'
import { dataOfOneUser } from '@/session/dataOfOneUser'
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

const NOTHING: Held = { list: null, status: 'idle', error: null, marks: null, loadedAt: Number.NEGATIVE_INFINITY }
const FRESH_MS = 120_000

const marksKey = (userId: string) => `ranvik-route-submission-marks-${plainId(userId)}`

async function readMarks(userId: string): Promise<SubmissionMarks> {
  const marks = parseJson(await readSecret(marksKey(userId)).catch(() => null))
  return isFields(marks) ? (marks as SubmissionMarks) : {}
}

/** The question that brings the contributions into the store, whoever asks it. */
export const contributionsOf = ({ userId, accessToken }: SignedInUser): Question<RouteSubmissionList> => ({
  key: 'contributions',
  whose: userId,
  load: async () => {
    const show = reading(userId)
    const stored = await readMarks(userId)
    show({ marks: useContributeStore.getState().marks ?? stored, status: 'loading', error: null })
    try {
      const list = await fetchMySubmissions(accessToken)
      show({ list, status: 'ready', loadedAt: monotonicNow() })
      return list
    } catch (error) {
      show({ status: 'error', error: errorText(error, '投稿加载失败，请稍后再试。') })
      throw error
    }
  },
})

/** The user's contributions under review, and what of them the user knows. */
export const useContributeStore = create<ContributeStore>()((set, get) => ({
  userId: null,
  ...NOTHING,

  load: async ({ force = false, ...user }) => {
    const isFresh = get().userId === user.userId && monotonicNow() - get().loadedAt < FRESH_MS
    if (force || !isFresh) await (force ? ask : askOnce)(contributionsOf(user)).catch(() => {})
  },

  markAllSeen: () => {
    const { list, userId } = get()
    if (!list || !userId) return
    const marks = marksOf(list.items)
    set({ marks })
    void writeSecret(marksKey(userId), JSON.stringify(marks)).catch(() => {})
  },
}))

const { reading } = dataOfOneUser<Held>(useContributeStore.setState, useContributeStore.getState, NOTHING)

/** Whether something was reviewed that its writer hasn't seen. Ask for the signed-in user's store alone. */
export const hasContributeNews = ({ list, marks }: Pick<ContributeStore, 'list' | 'marks'>): boolean =>
  list !== null && marks !== null && changedSubmissions(list.items, marks).length > 0
