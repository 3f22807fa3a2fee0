import { confirmed } from '@/server/confirmed'
import { fetchMobile } from '@/server/mobileApi'
import { type LevelDetail, parseLevelDetail } from '../levels/levelDetail'
import { arePreferencesSaved, type PreferencesPayload } from '../preferences/preferenceDraft'
import {
  parsePreferences,
  parseTagOptions,
  type TagOptions,
  type TravelPreferences,
} from '../preferences/travelPreferences'

// Travel preferences and exploration level of the signed-in user.

const PREFERENCES_UNREADABLE = '出行偏好加载失败，请稍后再试。'

/** A user who skips the onboarding waits for this report, so it gets little time. */
const ONBOARDING_REPORT_TIMEOUT_MS = 5000

/** An answer without preferences has one text of its own, whatever was asked for. */
function readPreferences(json: unknown): TravelPreferences {
  const preferences = parsePreferences(json)
  if (!preferences) throw new Error(PREFERENCES_UNREADABLE)
  return preferences
}

export const fetchTagOptions = (accessToken: string): Promise<TagOptions> =>
  fetchMobile('/profile/tag-options', {
    token: accessToken,
    read: parseTagOptions,
    fallback: '标签加载失败，请稍后再试。',
  })

export const fetchPreferences = (accessToken: string): Promise<TravelPreferences> =>
  fetchMobile('/profile/preferences', {
    token: accessToken,
    read: readPreferences,
    fallback: PREFERENCES_UNREADABLE,
  })

export const savePreferences = (accessToken: string, body: PreferencesPayload): Promise<TravelPreferences> =>
  confirmed(
    () =>
      fetchMobile('/profile/preferences', {
        method: 'PUT',
        token: accessToken,
        body,
        read: readPreferences,
        fallback: '出行偏好保存失败，请稍后再试。',
      }),
    async () => {
      const stored = await fetchPreferences(accessToken)
      return arePreferencesSaved(body, stored) ? stored : null
    },
  )

export const reportOnboarding = (accessToken: string, state: 'done' | 'skipped'): Promise<TravelPreferences> =>
  fetchMobile('/profile/onboarding', {
    method: 'POST',
    token: accessToken,
    body: { state },
    timeoutMs: ONBOARDING_REPORT_TIMEOUT_MS,
    read: readPreferences,
    fallback: '保存失败，请稍后再试。',
  })

/** With `refresh` the server counts the points anew, so that a journey that has just ended is in. */
export const fetchLevel = (accessToken: string, { refresh = false } = {}): Promise<LevelDetail> =>
  fetchMobile(refresh ? '/level?refresh=true' : '/level', {
    token: accessToken,
    read: parseLevelDetail,
    fallback: '探索等级加载失败，请稍后再试。',
  })
