/*
 * Holds the travel preferences and the level of one user at a time. Loads run as questions through
 * `ask`, and a question's own `load` puts the answer into the store, so a screen that asks it
 * directly fills the store as well. Each request first takes a `show` function for its user and
 * hands it the answer afterwards; that is how an answer for an earlier user is kept out. The hooks
 * at the end give null when the store holds somebody else's data.
 */
import { create } from '@/platform/store'
import { ask, type Question, RARELY_MS } from '@/server/answers'
import type { SignedInUser } from '@/session/authSession'
import { dataOfOneUser } from '@/session/dataOfOneUser'
import type { LevelDetail } from '../levels/levelDetail'
import type { PreferencesPayload } from '../preferences/preferenceDraft'
import type { TravelPreferences } from '../preferences/travelPreferences'
import { fetchLevel, fetchPreferences, reportOnboarding, savePreferences } from './growthApi'

interface GrowthData {
  preferences: TravelPreferences | null
  level: LevelDetail | null
  /** The onboarding was opened for this user since the app started. */
  onboardingShown: boolean
}

interface GrowthStore extends GrowthData {
  /**
   * Whose data the store holds; null until the first request for a user.
   */
  userId: string | null
  /** Null when the load failed; what the store held then stays. */
  loadPreferences: (user: SignedInUser) => Promise<TravelPreferences | null>
  loadLevel: (user: SignedInUser) => Promise<LevelDetail | null>
  /** Rejects with a text to show. */
  save: (request: SignedInUser & { body: PreferencesPayload }) => Promise<TravelPreferences>
  /** Never rejects: without the report the server will ask for the onboarding again. */
  finishOnboarding: (request: SignedInUser & { state: 'done' | 'skipped' }) => Promise<void>
  /**
   * Takes no user: the mark counts for whoever the store holds, and is gone with the next one.
   */
  markOnboardingShown: () => void
}

const NOTHING: GrowthData = { preferences: null, level: null, onboardingShown: false }

/** Both questions bring their answer into the store, whoever asks them. */
export const preferencesOf = ({ userId, accessToken }: SignedInUser): Question<TravelPreferences> => ({
  key: 'preferences',
  whose: userId,
  load: async () => {
    // Must come before the request: it makes the store this user's at once and notes where the
    // read began.
    const show = reading(userId)
    const preferences = await fetchPreferences(accessToken)
    show({ preferences })
    return preferences
  },
  everyMs: RARELY_MS,
})

export const levelOf = ({ userId, accessToken }: SignedInUser): Question<LevelDetail> => ({
  key: 'level',
  whose: userId,
  load: async () => {
    const show = reading(userId)
    const level = await fetchLevel(accessToken)
    show({ level })
    return level
  },
  everyMs: RARELY_MS,
})

export const useGrowthStore = create<GrowthStore>()((set) => ({
  userId: null,
  ...NOTHING,

  loadPreferences: (user) => ask(preferencesOf(user)).catch(() => null),
  loadLevel: (user) => ask(levelOf(user)).catch(() => null),

  save: async ({ userId, accessToken, body }) => {
    // Marked as a write, so a read that began earlier cannot put the old preferences back over the
    // saved ones.
    const show = writing(userId)
    const preferences = await savePreferences(accessToken, body)
    show({ preferences })
    return preferences
  },

  finishOnboarding: async ({ userId, accessToken, state }) => {
    const show = writing(userId)
    const preferences = await reportOnboarding(accessToken, state).catch(() => null)
    // Null stands for a failed report; the preferences held so far then stay.
    if (preferences) show({ preferences })
  },

  markOnboardingShown: () => set({ onboardingShown: true }),
}))

/**
 * Needs the finished store, so it stands below it. The functions above use `reading` and `writing`
 * only when called, after this line has run.
 */
const { reading, writing } = dataOfOneUser<GrowthData>(useGrowthStore.setState, useGrowthStore.getState, NOTHING)

/**
 * The check of the user matters between a change of user and the first request for the new one,
 * when the store still holds the old data.
 */
export const useMyPreferences = (userId: string): TravelPreferences | null =>
  useGrowthStore((state) => (state.userId === userId ? state.preferences : null))

export const useMyLevel = (userId: string): LevelDetail | null =>
  useGrowthStore((state) => (state.userId === userId ? state.level : null))
