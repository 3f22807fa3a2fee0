import { useEffect, useState } from 'react'
import { fetchAvatarOptions } from '@/accounts/profile/profileApi'
import { type AvatarComposition, initialComposition } from './avatarComposition'
import type { AvatarOptions } from './avatarOptions'
import { useAvatarStore } from './avatarStore'

export type AvatarTab = 'composed' | 'library'

/** What the avatar screen edits: the options, and the choice made so far on each of its two tabs. */
export function useAvatarEditor(userId: string, accessToken: string) {
  const [options, setOptions] = useState<AvatarOptions | null>(null)
  const [loadError, setLoadError] = useState<string | null>(null)
  const [tab, setTab] = useState<AvatarTab | null>(null)
  const [composition, setComposition] = useState<AvatarComposition | null>(null)
  const [pickedId, setPickedId] = useState<string | null>(null)

  useEffect(() => {
    let current = true
    /** Begins with the avatar that the user has. What was chosen before stays. */
    function begin(fetched: AvatarOptions) {
      const { avatar } = useAvatarStore.getState()
      const libraryId = avatar?.kind === 'library' ? avatar.library.id : null
      setOptions(fetched)
      setComposition((held) => held ?? initialComposition(avatar, fetched.parts))
      setPickedId((held) => held ?? libraryId)
      setTab((held) => held ?? (libraryId ? 'library' : 'composed'))
    }

    setLoadError(null)
    Promise.all([fetchAvatarOptions(accessToken), useAvatarStore.getState().load({ userId, accessToken })]).then(
      ([fetched]) => current && begin(fetched),
      (error: Error) => current && setLoadError(error.message || '头像素材加载失败，请稍后再试。'),
    )
    return () => {
      current = false
    }
  }, [userId, accessToken])

  return {
    options,
    loadError,
    tab: tab ?? 'composed',
    setTab,
    composition,
    setComposition,
    picked: options?.library.find((avatar) => avatar.id === pickedId) ?? null,
    setPickedId,
  }
}
