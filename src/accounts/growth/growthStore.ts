import { create } from 'zustand'
import type { LevelDetail } from '@/accounts/levels/levelDetail'
import type { PreferencesPayload } from '@/accounts/preferences/preferenceDraft'
import type { TravelPreferences } from '@/accounts/preferences/travelPreferences'
import { fetchLevel, fetchPreferences, reportOnboarding, savePreferences } from './growthApi'

interface SignedIn {
  userId: string
  accessToken: string
}

interface GrowthData {
  /** Whose data this is. Logging out doesn't empty the store, so readers compare it with the signed-in user. */
  userId: string | null
  preferences: TravelPreferences | null
  level: LevelDetail | null
  /** The onboarding was opened for this user since the app started. */
  onboardingShown: boolean
}

interface GrowthStore extends GrowthData {
  /** Null when the load failed; what the store held then stays. */
  loadPreferences: (user: SignedIn) => Promise<TravelPreferences | null>
  loadLevel: (user: SignedIn) => Promise<LevelDetail | null>
  /** Rejects with a text to show. */
  save: (request: SignedIn & { body: PreferencesPayload }) => Promise<TravelPreferences>
  /** Never rejects: without the report the server will ask for the onboarding again. */
  finishOnboarding: (request: SignedIn & { state: 'done' | 'skipped' }) => Promise<void>
  markOnboardingShown: () => void
}

const nothingOf = (userId: string | null): GrowthData => ({
  userId,
  preferences: null,
  level: null,
  onboardingShown: false,
})

export const useGrowthStore = create<GrowthStore>()((set, get) => {
  const moveTo = (userId: string) => {
    if (get().userId !== userId) set(nothingOf(userId))
  }
  /** An answer for a user whom the store has left meanwhile is for the caller alone. */
  const keep = (userId: string, data: Partial<GrowthData>) => {
    if (get().userId === userId) set(data)
  }
  /** Counts what the server answered to a write. What was read before one must not replace it. */
  let writes = 0
  const keepWritten = (userId: string, preferences: TravelPreferences) => {
    if (get().userId === userId) writes += 1
    keep(userId, { preferences })
  }

  return {
    ...nothingOf(null),

    loadPreferences: async ({ userId, accessToken }) => {
      moveTo(userId)
      const writesBefore = writes
      const preferences = await fetchPreferences(accessToken).catch(() => null)
      if (preferences && writes === writesBefore) keep(userId, { preferences })
      return preferences
    },

    loadLevel: async ({ userId, accessToken }) => {
      moveTo(userId)
      const level = await fetchLevel(accessToken).catch(() => null)
      if (level) keep(userId, { level })
      return level
    },

    save: async ({ userId, accessToken, body }) => {
      moveTo(userId)
      const preferences = await savePreferences(accessToken, body)
      keepWritten(userId, preferences)
      return preferences
    },

    finishOnboarding: async ({ userId, accessToken, state }) => {
      moveTo(userId)
      const preferences = await reportOnboarding(accessToken, state).catch(() => null)
      if (preferences) keepWritten(userId, preferences)
    },

    markOnboardingShown: () => set({ onboardingShown: true }),
  }
})
