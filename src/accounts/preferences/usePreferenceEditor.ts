import { useEffect, useRef, useState } from 'react'
import { useAvatarStore } from '@/accounts/avatar/avatarStore'
import { fetchPreferences, fetchTagOptions } from '@/accounts/growth/growthApi'
import { useGrowthStore } from '@/accounts/growth/growthStore'
import type { SignedInUser } from '@/accounts/SignedInOnly'
import { useAuthStore } from '@/accounts/session/authStore'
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

const wordsOf = (error: unknown, fallback: string) => (error instanceof Error && error.message) || fallback

/** What the settings page and the onboarding share: the choices, their limits, and saving them. */
export function usePreferenceEditor(user: SignedInUser) {
  const { userId, accessToken } = user
  const { options, loadError } = useTagOptions(user)
  const { notice, setNotice } = useNotice()
  const stored = useGrowthStore((store) => (store.userId === userId ? store.preferences : null))
  const saved = {
    draft: draftFromPreferences(stored),
    personalization: stored?.personalizationEnabled ?? true,
  }
  // Until the first change the page follows the server.
  const [edited, setEdited] = useState<typeof saved | null>(null)
  const { draft, personalization } = edited ?? saved
  const [saveError, setSaveError] = useState<string | null>(null)
  const [saving, setSaving] = useState(false)
  const savingNow = useRef(false)
  const isHere = useIsHere(userId)

  const update = (next: PreferenceDraft) => {
    setSaveError(null)
    setEdited({ draft: next, personalization })
  }

  const press = (dimension: TagDimension, code: string) => {
    if (!options) return
    const full = limitNotice(draft, options, code)
    if (full) return setNotice({ dimension: dimension.code, text: full })
    if (notice?.dimension === dimension.code) setNotice(null)
    update((dimension.code === MODE_DIMENSION ? toggleMode : toggleTag)(draft, options, code))
  }

  /** Saving replaces everything the server holds, so it takes in what the page never got to show. */
  async function store(tagOptions: TagOptions) {
    const unseen = stored ? null : await fetchPreferences(accessToken)
    const body = buildPreferencesPayload(unseen ? withUnseen(draft, tagOptions, unseen) : draft, {
      personalizationEnabled: personalization && (unseen?.personalizationEnabled ?? true),
    })
    await useGrowthStore.getState().save({ ...user, body })
  }

  /** True when everything was saved and the page may close. */
  async function save({ endsOnboarding = false } = {}): Promise<boolean> {
    if (savingNow.current || !options) return false
    savingNow.current = true
    setSaving(true)
    setSaveError(null)
    try {
      await store(options)
      if (!isSignedIn(userId)) return false
      // The title follows from the primary travel mode.
      void useAvatarStore.getState().load(user)
      if (endsOnboarding) await useGrowthStore.getState().finishOnboarding({ ...user, state: 'done' })
      return isHere()
    } catch (error) {
      setSaveError(wordsOf(error, '保存失败，请稍后再试。'))
      return false
    } finally {
      savingNow.current = false
      setSaving(false)
    }
  }

  return {
    options,
    loadError,
    draft,
    personalization,
    noticeOf: (dimension: TagDimension) => (notice?.dimension === dimension.code ? notice.text : undefined),
    changed: personalization !== saved.personalization || !isSameDraft(draft, saved.draft),
    saving,
    saveError,
    press,
    update,
    setPersonalization: (on: boolean) => setEdited({ draft, personalization: on }),
    save,
  }
}

export type PreferenceEditor = ReturnType<typeof usePreferenceEditor>

const isSignedIn = (userId: string) => useAuthStore.getState().session?.user.id === userId

/** For the end of a wait: tells whether the page is still there to be closed. */
export function useIsHere(userId: string): () => boolean {
  const shown = useRef(false)
  useEffect(() => {
    shown.current = true
    return () => {
      shown.current = false
    }
  }, [])
  return () => shown.current && isSignedIn(userId)
}

function useTagOptions({ userId, accessToken }: SignedInUser) {
  const [options, setOptions] = useState<TagOptions | null>(null)
  const [loadError, setLoadError] = useState<string | null>(null)
  useEffect(() => {
    let current = true
    setLoadError(null)
    // The choices appear together with what was chosen before, so that nobody starts on an empty page.
    const preferences = useGrowthStore.getState().loadPreferences({ userId, accessToken })
    fetchTagOptions(accessToken)
      .then(async (loaded) => {
        await preferences
        if (current) setOptions(loaded)
      })
      .catch((error) => current && setLoadError(wordsOf(error, '标签加载失败，请稍后再试。')))
    return () => {
      current = false
    }
  }, [userId, accessToken])
  return { options, loadError }
}

function useNotice() {
  const [notice, setNotice] = useState<{ dimension: string; text: string } | null>(null)
  useEffect(() => {
    const timer = notice && setTimeout(() => setNotice(null), LIMIT_NOTICE_MS)
    return () => clearTimeout(timer ?? undefined)
  }, [notice])
  return { notice, setNotice }
}
