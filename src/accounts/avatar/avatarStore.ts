import { plainId } from '@/platform/storage/plainId'
import { deleteSecret, readSecret, writeSecret } from '@/platform/storage/secureStore'
import { create } from '@/platform/store'
import { ask, type Question, RARELY_MS } from '@/server/answers'
import { parseJson } from '@/server/readers'
import type { SignedInUser } from '@/session/authSession'
import { dataOfOneUser } from '@/session/dataOfOneUser'
import { fetchMyProfile, type MyProfile, saveMyAvatar, saveMyProfileText } from '../profile/profileApi'
import { type ProfileText, type ProfileTextPayload, parseProfileText, profileTextToRaw } from '../profile/profileText'
import type { AvatarChoice } from './avatarComposition'
import { type AvatarView, avatarViewToRaw, parseAvatarView } from './avatarView'

interface Shown {
  avatar: AvatarView | null
  profile: ProfileText | null
}

interface AvatarStore extends Shown {
  userId: string | null
  /** Shows what this phone remembers, then what the server says. Never rejects. */
  load: (user: { userId: string; accessToken?: string | null }) => Promise<void>
  /** `saveText` and `save` reject with a text to show. */
  saveText: (request: SignedInUser & { body: ProfileTextPayload }) => Promise<ProfileText | null>
  save: (request: SignedInUser & { choice: AvatarChoice }) => Promise<AvatarView | null>
}

// What a user's phone remembers of the profile between runs and without network.
const cacheKey = (kind: 'avatar' | 'profile', userId: string) => `ranvik-my-${kind}-${plainId(userId)}`

const readCache = async (key: string): Promise<unknown> => parseJson(await readSecret(key).catch(() => null))

async function writeCache(key: string, value: object | null): Promise<void> {
  try {
    await (value ? writeSecret(key, JSON.stringify(value)) : deleteSecret(key))
  } catch {
    // The next load writes it again.
  }
}

/** Begins both writes at once, so that those of an older answer never come after those of a newer one. */
async function remember(userId: string, { avatar, profile }: Partial<Shown>): Promise<void> {
  await Promise.all([
    avatar !== undefined && writeCache(cacheKey('avatar', userId), avatarViewToRaw(avatar)),
    profile !== undefined && writeCache(cacheKey('profile', userId), profileTextToRaw(profile)),
  ])
}

const NOTHING: Shown = { avatar: null, profile: null }

/** Shows what this phone remembers, if nothing is shown yet. Gives what shows the server's answer. */
async function bringIn(userId: string) {
  const isHeld = useAvatarStore.getState().userId === userId
  const show = reading(userId)
  if (!isHeld) {
    const [avatar, profile] = await Promise.all([
      readCache(cacheKey('avatar', userId)),
      readCache(cacheKey('profile', userId)),
    ])
    show({ avatar: parseAvatarView(avatar), profile: parseProfileText(profile) })
  }
  return show
}

/** The question that brings the profile into the store, whoever asks it. */
export const profileOf = ({ userId, accessToken }: SignedInUser): Question<MyProfile> => ({
  key: 'profile',
  whose: userId,
  load: async () => {
    const show = await bringIn(userId)
    const profile = await fetchMyProfile(accessToken)
    await remember(userId, show({ avatar: profile.avatar, profile: profile.text }))
    return profile
  },
  everyMs: RARELY_MS,
})

export const useAvatarStore = create<AvatarStore>()(() => ({
  userId: null,
  ...NOTHING,

  load: async ({ userId, accessToken }) => {
    if (accessToken) await ask(profileOf({ userId, accessToken })).catch(() => {})
    else await bringIn(userId)
  },

  saveText: async ({ userId, accessToken, body }) => {
    const show = writing(userId)
    const { avatar, text } = await saveMyProfileText(accessToken, body)
    show({ avatar, profile: text })
    await remember(userId, { avatar, profile: text })
    return text
  },

  save: async ({ userId, accessToken, choice }) => {
    const show = writing(userId)
    const avatar = await saveMyAvatar(accessToken, choice)
    show({ avatar })
    await remember(userId, { avatar })
    return avatar
  },
}))

const { reading, writing } = dataOfOneUser<Shown>(useAvatarStore.setState, useAvatarStore.getState, NOTHING)

export const useMyAvatar = (userId: string): AvatarView | null =>
  useAvatarStore((state) => (state.userId === userId ? state.avatar : null))

export const useMyProfileText = (userId: string): ProfileText | null =>
  useAvatarStore((state) => (state.userId === userId ? state.profile : null))
