import { type AvatarChoice, buildAvatarPayload } from '@/accounts/avatar/avatarComposition'
import { type AvatarOptions, parseAvatarOptions } from '@/accounts/avatar/avatarOptions'
import { type AvatarView, parseAvatarView } from '@/accounts/avatar/avatarView'
import { fetchMobile } from '@/server/mobileApi'
import { fieldsOf } from '@/server/readers'
import { type ProfileText, type ProfileTextPayload, parseProfileText } from './profileText'

export interface MyProfile {
  avatar: AvatarView | null
  text: ProfileText | null
}

const readProfile = (json: unknown): MyProfile => ({
  avatar: parseAvatarView(fieldsOf(json).avatar),
  text: parseProfileText(json),
})

export const fetchAvatarOptions = (accessToken: string): Promise<AvatarOptions> =>
  fetchMobile('/avatar-options', {
    token: accessToken,
    read: parseAvatarOptions,
    fallback: '头像素材加载失败，请稍后再试。',
  })

export const fetchMyProfile = (accessToken: string): Promise<MyProfile> =>
  fetchMobile('/profile', { token: accessToken, read: readProfile, fallback: '资料加载失败，请稍后再试。' })

export const saveMyProfileText = (accessToken: string, body: ProfileTextPayload): Promise<MyProfile> =>
  fetchMobile('/profile', {
    method: 'PUT',
    token: accessToken,
    body,
    read: readProfile,
    fallback: '资料保存失败，请稍后再试。',
  })

export async function saveMyAvatar(accessToken: string, choice: AvatarChoice): Promise<AvatarView | null> {
  const profile = await fetchMobile('/profile', {
    method: 'PUT',
    token: accessToken,
    body: buildAvatarPayload(choice),
    read: readProfile,
    fallback: '头像保存失败，请稍后再试。',
  })
  return profile.avatar
}
