import { create } from 'zustand'
import { fetchMyProfile, saveMyAvatar, saveMyProfileText } from '@/accounts/profile/profileApi'
import {
  type ProfileText,
  type ProfileTextPayload,
  parseProfileText,
  profileTextToRaw,
} from '@/accounts/profile/profileText'
import { parseJson } from '@/frame/readers'
import { deleteSecret, readSecret, writeSecret } from '@/platform/secureStore'
import type { AvatarChoice } from './avatarComposition'
import { type AvatarView, avatarViewToRaw, parseAvatarView } from './avatarView'

interface SignedIn {
  userId: string
  accessToken: string
}

interface AvatarStore {
  /** Whose profile this is. Logging out doesn't empty the store, so readers compare it with the signed-in user. */
  userId: string | null
  avatar: AvatarView | null
  profile: ProfileText | null
  /** Shows what this phone remembers, then what the server says. Never rejects. */
  load: (user: { userId: string; accessToken?: string | null }) => Promise<void>
  /** Both reject with a text to show. */
  saveText: (request: SignedIn & { body: ProfileTextPayload }) => Promise<ProfileText | null>
  save: (request: SignedIn & { choice: AvatarChoice }) => Promise<AvatarView | null>
}

type Shown = Pick<AvatarStore, 'avatar' | 'profile'>

// What a user's phone remembers of the profile between runs and without network.
const cacheKey = (kind: 'avatar' | 'profile', userId: string) =>
  `ranvik-my-${kind}-${userId.replace(/[^A-Za-z0-9_.-]/g, '')}`

const readCache = async (key: string): Promise<unknown> => parseJson(await readSecret(key).catch(() => null))

async function writeCache(key: string, value: object | null): Promise<void> {
  try {
    await (value ? writeSecret(key, JSON.stringify(value)) : deleteSecret(key))
  } catch {
    // The next load writes it again.
  }
}

async function remember(userId: string, { avatar, profile }: Partial<Shown>): Promise<void> {
  if (avatar !== undefined) await writeCache(cacheKey('avatar', userId), avatarViewToRaw(avatar))
  if (profile !== undefined) await writeCache(cacheKey('profile', userId), profileTextToRaw(profile))
}

export const useAvatarStore = create<AvatarStore>()((set, get) => {
  /** Counts the saves of each. What a load began to read before a save must not replace what was saved. */
  const saves = { avatar: 0, profile: 0 }

  /** Gives the function that shows what a load read, as far as it still counts, and tells what it showed. */
  function loadingFor(userId: string) {
    const before = { ...saves }
    return ({ avatar, profile }: Shown): Partial<Shown> => {
      if (get().userId !== userId) return {}
      const shown = {
        ...(saves.avatar === before.avatar && { avatar }),
        ...(saves.profile === before.profile && { profile }),
      }
      set(shown)
      return shown
    }
  }

  /**
   * Gives the function that shows a save's result. When the store moved to somebody else while the save ran, the
   * result isn't shown: it would stand under the wrong user.
   */
  function savingFor(userId: string) {
    const heldBefore = get().userId
    return (saved: Partial<Shown>) => {
      const held = get().userId
      if (held !== userId && held !== heldBefore) return
      if ('avatar' in saved) saves.avatar += 1
      if ('profile' in saved) saves.profile += 1
      set(held === userId ? saved : { userId, avatar: null, profile: null, ...saved })
    }
  }

  return {
    userId: null,
    avatar: null,
    profile: null,

    load: async ({ userId, accessToken }) => {
      const show = loadingFor(userId)
      if (get().userId !== userId) {
        set({ userId, avatar: null, profile: null })
        const [avatar, profile] = await Promise.all([
          readCache(cacheKey('avatar', userId)),
          readCache(cacheKey('profile', userId)),
        ])
        show({ avatar: parseAvatarView(avatar), profile: parseProfileText(profile) })
      }
      if (!accessToken) return
      const answer = await fetchMyProfile(accessToken).catch(() => null)
      if (answer) await remember(userId, show({ avatar: answer.avatar, profile: answer.text }))
    },

    saveText: async ({ userId, accessToken, body }) => {
      const show = savingFor(userId)
      const { avatar, text } = await saveMyProfileText(accessToken, body)
      show({ avatar, profile: text })
      await remember(userId, { avatar, profile: text })
      return text
    },

    save: async ({ userId, accessToken, choice }) => {
      const show = savingFor(userId)
      const avatar = await saveMyAvatar(accessToken, choice)
      show({ avatar })
      await remember(userId, { avatar })
      return avatar
    },
  }
})

/** The avatar and the profile text of this user; nothing while the store holds somebody else's. */
export const useMyAvatar = (userId: string): AvatarView | null =>
  useAvatarStore((state) => (state.userId === userId ? state.avatar : null))

export const useMyProfileText = (userId: string): ProfileText | null =>
  useAvatarStore((state) => (state.userId === userId ? state.profile : null))
