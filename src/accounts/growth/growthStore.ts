import { create } from 'zustand'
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
  userId: string | null
  /** Null when the load failed; what the store held then stays. */
  loadPreferences: (user: SignedInUser) => Promise<TravelPreferences | null>
  loadLevel: (user: SignedInUser) => Promise<LevelDetail | null>
  /** Rejects with a text to show. */
  save: (request: SignedInUser & { body: PreferencesPayload }) => Promise<TravelPreferences>
  /** Never rejects: without the report the server will ask for the onboarding again. */
  finishOnboarding: (request: SignedInUser & { state: 'done' | 'skipped' }) => Promise<void>
  markOnboardingShown: () => void
}

const NOTHING: GrowthData = { preferences: null, level: null, onboardingShown: false }

export const useGrowthStore = create<GrowthStore>()((set, get) => {
  const { reading, writing } = dataOfOneUser<GrowthData>(set, get, NOTHING)

  return {
    userId: null,
    ...NOTHING,

    loadPreferences: async ({ userId, accessToken }) => {
      const show = reading(userId)
      const preferences = await fetchPreferences(accessToken).catch(() => null)
      if (preferences) show({ preferences })
      return preferences
    },

    loadLevel: async ({ userId, accessToken }) => {
      const show = reading(userId)
      const level = await fetchLevel(accessToken).catch(() => null)
      if (level) show({ level })
      return level
    },

    save: async ({ userId, accessToken, body }) => {
      const show = writing(userId)
      const preferences = await savePreferences(accessToken, body)
      show({ preferences })
      return preferences
    },

    finishOnboarding: async ({ userId, accessToken, state }) => {
      const show = writing(userId)
      const preferences = await reportOnboarding(accessToken, state).catch(() => null)
      if (preferences) show({ preferences })
    },

    markOnboardingShown: () => set({ onboardingShown: true }),
  }
})

export const useMyPreferences = (userId: string): TravelPreferences | null =>
  useGrowthStore((state) => (state.userId === userId ? state.preferences : null))

export const useMyLevel = (userId: string): LevelDetail | null =>
  useGrowthStore((state) => (state.userId === userId ? state.level : null))
