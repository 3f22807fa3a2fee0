import { useEffect, useState } from 'react'
import { askOnce } from '@/server/answers'
import type { SignedInUser } from '@/session/authSession'
import { useLoaded, useQuestion } from '@/ui/loading/useLoaded'
import { useSaveAndLeave } from '@/ui/useSaveAndLeave'
import { fetchPreferences, fetchTagOptions } from '../growth/growthApi'
import { preferencesOf, useGrowthStore, useMyPreferences } from '../growth/growthStore'
import {
  buildPreferencesPayload,
  draftFromPreferences,
  isSameDraft,
  limitNotice,
  type PreferenceDraft,
  toggleMode,
  toggleTag,
  withUnseen,
} from './preferenceDraft'
import { MODE_DIMENSION, type TagDimension, type TagOptions } from './travelPreferences'

/** How long the notice that a dimension is full stays. */
const LIMIT_NOTICE_MS = 2200

interface EditorUse {
  user: SignedInUser
  /** Where a save leads. */
  leave: () => void
  endsOnboarding?: boolean
}

export type PreferenceEditor = ReturnType<typeof usePreferenceEditor>

/** What the settings page and the onboarding share: the choices, their limits, and saving them. */
export function usePreferenceEditor({ user, leave, endsOnboarding = false }: EditorUse) {
  const { userId, accessToken } = user
  const loaded = useTagOptions(user)
  const options = loaded.data
  const { notice, setNotice } = useNotice()
  // The user's other device may change them meanwhile.
  useQuestion({ ...preferencesOf(user), everyMs: undefined }, '')
  const stored = useMyPreferences(userId)
  const saved = {
    draft: draftFromPreferences(stored),
    personalization: stored?.personalizationEnabled ?? true,
    /** The draft was begun with what the server holds. It may be kept for longer than the page. */
    isWhole: stored !== null,
  }
  const { typed, type, saving, error, saveAndLeave } = useSaveAndLeave<typeof saved>(
    '保存失败，请稍后再试。',
    leave,
    'preferences',
  )
  // Until the first change the page follows the server.
  const { draft, personalization, isWhole } = { ...saved, ...typed }
  const update = (next: PreferenceDraft) => type({ draft: next, isWhole })

  const press = (dimension: TagDimension, code: string) => {
    if (!options) return
    const full = limitNotice(draft, options, code)
    if (full) return setNotice({ dimension: dimension.code, text: full })
    if (notice?.dimension === dimension.code) setNotice(null)
    update((dimension.code === MODE_DIMENSION ? toggleMode : toggleTag)(draft, options, code))
  }

  /** Saving replaces everything the server holds, so it takes in what the page never got to show. */
  async function store(tagOptions: TagOptions) {
    const unseen = isWhole ? null : await fetchPreferences(accessToken)
    const body = buildPreferencesPayload(unseen ? withUnseen(draft, tagOptions, unseen) : draft, {
      personalizationEnabled: personalization && (unseen?.personalizationEnabled ?? true),
    })
    await useGrowthStore.getState().save({ ...user, body })
  }

  return {
    options,
    loaded,
    draft,
    personalization,
    noticeOf: (dimension: TagDimension) => (notice?.dimension === dimension.code ? notice.text : undefined),
    changed: personalization !== saved.personalization || !isSameDraft(draft, saved.draft),
    saving,
    error,
    press,
    update,
    setPersonalization: (on: boolean) => type({ personalization: on }),

    save: () =>
      saveAndLeave(
        async () => options && store(options),
        () => endsOnboarding && useGrowthStore.getState().finishOnboarding({ ...user, state: 'done' }),
      ),
  }
}

/** The choices appear together with what was chosen before, so that nobody starts on an empty page. */
const useTagOptions = (user: SignedInUser) =>
  useLoaded(
    'tag-options',
    async () => {
      const preferences = askOnce(preferencesOf(user)).catch(() => null)
      const [options] = await Promise.all([fetchTagOptions(user.accessToken), preferences])
      return options
    },
    '标签加载失败，请稍后再试。',
    { answer: 'held' },
  )

function useNotice() {
  const [notice, setNotice] = useState<{ dimension: string; text: string } | null>(null)
  useEffect(() => {
    const timer = notice && setTimeout(() => setNotice(null), LIMIT_NOTICE_MS)
    return () => clearTimeout(timer ?? undefined)
  }, [notice])
  return { notice, setNotice }
}
