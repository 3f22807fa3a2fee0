import { useState } from 'react'
import type { SignedInUser } from '@/session/authSession'
import { useLoaded } from '@/ui/loading/useLoaded'
import { fetchAvatarOptions } from '../profile/profileApi'
import { type AvatarComposition, composeFromParts, initialComposition } from './avatarComposition'
import { useAvatarStore, useMyAvatar } from './avatarStore'

/** The choice that was made on each of the two tabs. */
export interface AvatarPicks {
  composition: AvatarComposition
  pickedId: string
}

/** What the avatar screen edits: the options, and what is chosen of them. */
export function useAvatarEditor({ userId, accessToken }: SignedInUser, typed: Partial<AvatarPicks>) {
  const [chosenTab, setTab] = useState<'composed' | 'library' | null>(null)

  const loaded = useLoaded(
    'avatar-options',
    async () => {
      const profile = useAvatarStore.getState().load({ userId, accessToken })
      const [options] = await Promise.all([fetchAvatarOptions(accessToken), profile])
      return { options, avatar: useAvatarStore.getState().avatar }
    },
    '头像素材加载失败，请稍后再试。',
    { answer: 'held' },
  )
  // Begins with the avatar that the user has.
  const remembered = useMyAvatar(userId)
  const { options = null, avatar = remembered } = loaded.data ?? {}
  const libraryId = avatar?.kind === 'library' ? avatar.library.id : null
  const tab = chosenTab ?? (libraryId ? 'library' : 'composed')
  const composition = typed.composition ?? (options && initialComposition(avatar, options.parts))
  const pickedId = typed.pickedId ?? libraryId

  return {
    options,
    loaded,
    tab,
    setTab,
    composition,
    /** The choice on the tab in sight; that of the other tab is null. */
    composed: tab === 'composed' && composition && options ? composeFromParts(composition, options.parts) : null,
    picked: (tab === 'library' && options?.library.find(({ id }) => id === pickedId)) || null,
  }
}
