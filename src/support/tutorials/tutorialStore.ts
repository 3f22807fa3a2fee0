import { jsonFile } from '@/platform/storage/jsonFile'
import { readSecret, writeSecret } from '@/platform/storage/secureStore'
import { create } from '@/platform/store'
import { onlyLatest } from '@/platform/turns'
import { askOnce, type Question } from '@/server/answers'
import { errorText } from '@/server/apiRequest'
import { fieldsOf, isFields, parseJson } from '@/server/readers'
import { parseSeen } from '@/session/seenList'
import { mergeSeen, seenStateOf, storedSeen, withSeen } from './seenMarks'
import { parseTutorialList, type TutorialItem, type TutorialList, wireList } from './tutorial'
import { fetchTutorials } from './tutorialApi'

/** The owner of the marks while nobody is signed in. */
export const DEVICE = 'device'

export interface TutorialFlags {
  bannerDismissed: boolean
  /** Media play over a mobile network without a question. */
  cellularOk: boolean
}

interface TutorialState {
  list: TutorialList | null
  status: 'idle' | 'loading' | 'ready' | 'error'
  error: string | null
  /** The list is the one of the last time. */
  offline: boolean
  /** Null until the marks of `owner` were read. */
  seen: string[] | null
  owner: string | null
  flags: TutorialFlags | null
}

interface Reader {
  accessToken: string | null
  userId: string | null
}

interface TutorialStore extends TutorialState {
  /** Never rejects. */
  load: (reader: Reader) => Promise<void>
  /** What that asks; rejects with why there is no new list. */
  bringIn: (reader: Reader) => Promise<TutorialList>
  markSeen: (item: Pick<TutorialItem, 'id' | 'revision'>) => void
  dismissBanner: () => void
  allowCellular: () => void
}

const FLAGS_KEY = 'ranvik-tutorials-flags'
const seenKeyOf = (owner: string) => `ranvik-tutorials-seen-${owner}`

const copy = jsonFile('ranvik-tutorials.json', (value) => (isFields(value) ? parseTutorialList(value) : null))

const readSeen = (owner: string): Promise<string[]> => readSecret(seenKeyOf(owner)).then(parseSeen)

const storeSeen = (owner: string, seen: readonly string[]): void => {
  writeSecret(seenKeyOf(owner), storedSeen(seen)).catch(() => {})
}

/**
 * What was seen before the sign-in counts for whoever signs in. Rejects while the marks can't be read: written anew, they
 * would all be lost.
 */
async function marksOf(owner: string): Promise<string[]> {
  const own = await readSeen(owner)
  if (owner === DEVICE) return own
  const merged = mergeSeen(own, await readSeen(DEVICE))
  if (merged.length > own.length) storeSeen(owner, merged)
  return merged
}

async function readFlags(): Promise<TutorialFlags> {
  const { bannerDismissed, cellularOk } = fieldsOf(parseJson(await readSecret(FLAGS_KEY).catch(() => null)))
  return { bannerDismissed: bannerDismissed === true, cellularOk: cellularOk === true }
}

/** Tutorials change so seldom that a list from the server stays until the user pulls. */
export const tutorialsOf = (reader: Reader): Question<TutorialList> => ({
  key: 'tutorials',
  whose: reader.userId,
  load: () => useTutorialStore.getState().bringIn(reader),
  isHeld() {
    const { status, seen, owner } = useTutorialStore.getState()
    return status === 'ready' && seen !== null && owner === (reader.userId ?? DEVICE)
  },
})

export const useTutorialStore = create<TutorialStore>()((set, get) => {
  const begin = onlyLatest()

  /** What the phone has kept, so that it is there without network. */
  async function readKept(owner: string, isCurrent: () => boolean) {
    if (get().owner !== owner || get().seen === null) {
      const seen = await marksOf(owner).catch(() => null)
      if (isCurrent()) set({ seen, owner })
    }
    if (get().flags === null) {
      const flags = await readFlags()
      set({ flags: get().flags ?? flags })
    }
    if (get().list === null) {
      const stored = await copy.load().catch(() => null)
      if (stored && get().list === null) set({ list: stored, offline: true })
    }
  }

  async function fetchList(accessToken: string | null, isCurrent: () => boolean) {
    if (isCurrent()) set({ status: 'loading', error: null })
    try {
      const list = await fetchTutorials(accessToken)
      if (isCurrent()) {
        set({ list, status: 'ready', offline: false })
        await copy.saveText(() => JSON.stringify(wireList(list))).catch(() => {})
      }
      return list
    } catch (failure) {
      if (isCurrent()) set({ status: 'error', error: errorText(failure, '教程加载失败，请稍后再试。') })
      throw failure
    }
  }

  function setFlag(flag: keyof TutorialFlags) {
    const flags = { ...(get().flags ?? { bannerDismissed: false, cellularOk: false }), [flag]: true }
    set({ flags })
    writeSecret(FLAGS_KEY, JSON.stringify(flags)).catch(() => {})
  }

  return {
    list: null,
    status: 'idle',
    error: null,
    offline: false,
    seen: null,
    owner: null,
    flags: null,

    load: async (reader) => {
      await askOnce(tutorialsOf(reader)).catch(() => {})
    },

    async bringIn({ accessToken, userId }) {
      // Another user: the load before is theirs no more.
      const isCurrent = begin()
      await readKept(userId ?? DEVICE, isCurrent)
      return fetchList(accessToken, isCurrent)
    },

    markSeen(item) {
      const { owner, seen } = get()
      if (owner === null || seen === null || seenStateOf(item, seen) === 'seen') return
      const next = withSeen(seen, item)
      set({ seen: next })
      storeSeen(owner, next)
    },

    dismissBanner: () => setFlag('bannerDismissed'),
    allowCellular: () => setFlag('cellularOk'),
  }
})
