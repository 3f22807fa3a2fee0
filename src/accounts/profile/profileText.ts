import { fieldsOf, textOrNull, wordsOrNull } from '@/server/readers'
import { asSent } from '@/server/storedRecords'
import { characterCount } from '@/ui/texts/counts'
import { parseLevelSummary } from '../levels/levelSummary'

/** Only what changed; an empty text clears the field. */
export interface ProfileTextPayload {
  nickname?: string
  bio?: string
}

// Lengths in code points, as a reader counts characters.
/** @public */
export const NICKNAME_MIN = 2
export const NICKNAME_MAX = 16
export const BIO_MAX = 40

const NICKNAME_CHARACTERS = /^[\u4e00-\u9fffA-Za-z0-9_ ]*$/
const OFFICIAL_WORDS = ['Ranvik', '官方', '客服', '管理员']

export function parseProfileText(value: unknown) {
  const raw = fieldsOf(value)
  const displayNickname = textOrNull(raw.display_nickname)
  if (displayNickname === null) return null
  return {
    /** The nickname that the user chose. */
    nickname: wordsOrNull(raw.nickname),
    /** The name that others see. */
    displayNickname,
    bio: wordsOrNull(raw.bio),
    /** The registration name, which organisers and result lists show. */
    realName: wordsOrNull(raw.real_name),
    nicknameChangesLeft: typeof raw.nickname_changes_left === 'number' ? raw.nickname_changes_left : 3,
    nicknameNextChangeAt: wordsOrNull(raw.nickname_next_change_at),
    title: wordsOrNull(raw.title),
    level: parseLevelSummary(raw.level),
  }
}

/** What a profile says beside the avatar. */
export type ProfileText = NonNullable<ReturnType<typeof parseProfileText>>

/** The form that `parseProfileText` reads again, for caching. */
export const profileTextToRaw = (text: ProfileText | null) => text && asSent(text)

/** A word with which a name would speak for the operator. */
export const officialWordIn = (name: string): string | undefined =>
  OFFICIAL_WORDS.find((word) => name.toLowerCase().includes(word.toLowerCase()))

/** With one blank between words, and none around them. */
export const squeeze = (typed: string): string => typed.trim().replace(/\s+/g, ' ')

export function nicknameProblem(typed: string): string | null {
  const nickname = squeeze(typed)
  if (nickname === '') return null
  const length = characterCount(nickname)
  if (length < NICKNAME_MIN || length > NICKNAME_MAX) return `昵称要 ${NICKNAME_MIN}～${NICKNAME_MAX} 个字`
  if (!NICKNAME_CHARACTERS.test(nickname)) return '昵称只能用中文、英文、数字、下划线'
  const banned = officialWordIn(nickname)
  return banned ? `昵称不能含「${banned}」` : null
}

export const bioProblem = (typed: string): string | null =>
  characterCount(squeeze(typed)) > BIO_MAX ? `签名最多 ${BIO_MAX} 个字` : null

/** The hint on how often the nickname may still be changed. The server keeps the count. */
export function describeNicknameQuota(text: ProfileText | null): string {
  if (!text) return ''
  if (text.nickname === null) return '第一次填昵称不占修改次数'
  if (text.nicknameChangesLeft > 0) return `30 天内还能改 ${text.nicknameChangesLeft} 次`
  const next = new Date(text.nicknameNextChangeAt ?? Number.NaN)
  if (Number.isNaN(next.getTime())) return '改名次数已用完，30 天后可以再改'
  return `改名次数已用完，${next.getMonth() + 1} 月 ${next.getDate()} 日后可以再改`
}

export function buildProfileTextPayload(
  current: ProfileText | null,
  typed: { nickname: string; bio: string },
): ProfileTextPayload {
  const nickname = squeeze(typed.nickname)
  const bio = squeeze(typed.bio)
  return {
    ...(nickname !== (current?.nickname ?? '') && { nickname }),
    ...(bio !== (current?.bio ?? '') && { bio }),
  }
}
