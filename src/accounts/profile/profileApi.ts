/*
 * Reads and saves the user's profile, and reads the parts and library from which an avatar is
 * chosen. The readers turn JSON into typed values, or into null when the answer lacks what they
 * look for. Both saves go through one helper that pairs the PUT with a check, which fetches the
 * profile again and compares it with what was sent.
 */
import { confirmed } from '@/server/confirmed'
import { fetchMobile } from '@/server/mobileApi'
import { fieldsOf, isFields } from '@/server/readers'
import { type AvatarChoice, buildAvatarPayload, isChosen } from '../avatar/avatarComposition'
import { type AvatarOptions, parseAvatarOptions } from '../avatar/avatarOptions'
import { type AvatarView, parseAvatarView } from '../avatar/avatarView'
import { type ProfileTextPayload, parseProfileText } from './profileText'

/** Null for an answer that tells nothing of a profile; shown, it would wipe the one that the phone remembers. */
function readProfile(json: unknown) {
  // Only an absent `avatar` counts as silence. `{ avatar: null }` is still an answer, namely that
  // there is no avatar, even when no text comes with it.
  const { avatar } = fieldsOf(json)
  const text = parseProfileText(json)
  return avatar === undefined && !text ? null : { avatar: parseAvatarView(avatar), text }
}

/**
 * `text` can be null inside a profile that is not null, so callers must check it by itself.
 */
export type MyProfile = NonNullable<ReturnType<typeof readProfile>>

/**
 * Either a `parts` object or a `library` array is enough; an answer with neither gives null.
 */
function readOptions(json: unknown): AvatarOptions | null {
  const { parts, library } = fieldsOf(json)
  return isFields(parts) || Array.isArray(library) ? parseAvatarOptions(json) : null
}

export const fetchAvatarOptions = (accessToken: string): Promise<AvatarOptions> =>
  fetchMobile('/avatar-options', {
    token: accessToken,
    read: readOptions,
    fallback: '头像素材加载失败，请稍后再试。',
  })

export const fetchMyProfile = (accessToken: string): Promise<MyProfile> =>
  fetchMobile('/profile', { token: accessToken, read: readProfile, fallback: '资料加载失败，请稍后再试。' })

/**
 * `isSaved` is split off so that only `body` and `fallback` are spread into the request. The
 * second function gives the profile when it already holds the change, and null otherwise.
 */
const saveProfile = (
  accessToken: string,
  { isSaved, ...change }: { body: object; fallback: string; isSaved: (profile: MyProfile) => boolean },
): Promise<MyProfile> =>
  confirmed(
    () => fetchMobile('/profile', { method: 'PUT', token: accessToken, read: readProfile, ...change }),
    async () => {
      const profile = await fetchMyProfile(accessToken)
      return isSaved(profile) ? profile : null
    },
  )

export const saveMyProfileText = (accessToken: string, body: ProfileTextPayload): Promise<MyProfile> =>
  saveProfile(accessToken, {
    body,
    fallback: '资料保存失败，请稍后再试。',
    // A field missing from `body` was not changed and passes through the `undefined` entry. A
    // cleared one is sent as '' and matches a null text: `{ bio: '' }` passes when the profile's
    // bio is null. The comparison is exact, so texts should be sent with their blanks already
    // squeezed.
    isSaved: ({ text }) =>
      text !== null &&
      (['nickname', 'bio'] as const).every((field) => [undefined, text[field] ?? ''].includes(body[field])),
  })

/**
 * Null is a regular result here: the profile then has no avatar.
 */
export async function saveMyAvatar(accessToken: string, choice: AvatarChoice): Promise<AvatarView | null> {
  const { avatar } = await saveProfile(accessToken, {
    body: buildAvatarPayload(choice),
    fallback: '头像保存失败，请稍后再试。',
    isSaved: (profile) => isChosen(choice, profile.avatar),
  })
  return avatar
}
