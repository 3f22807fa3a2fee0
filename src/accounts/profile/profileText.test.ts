/*
 * Pins down the rules for profile texts: parsing and caching, nickname and signature limits, the
 * hint on remaining changes, and the payload of a save. Most cases start from one complete server
 * answer and alter a field or two.
 */
import { describe, expect, it } from 'vitest'
import {
  bioProblem,
  buildProfileTextPayload,
  describeNicknameQuota,
  nicknameProblem,
  type ProfileText,
  parseProfileText,
  profileTextToRaw,
} from './profileText'

/**
 * In the server's snake_case form, with every text field filled except the date of the next
 * nickname change.
 */
const answer = {
  nickname: '沙丘 上的猫',
  display_nickname: '沙丘 上的猫',
  bio: '周末跑山',
  real_name: '李雷',
  nickname_changes_left: 1,
  nickname_next_change_at: null,
  title: '越野新手',
  level: { level: 3, name: '行路', xp: 1234, progress: 0.4, next_level: 4, xp_to_next: 766 },
}

/**
 * The cast holds because `answer` has a display name, without which parsing gives null. Overrides
 * are applied after parsing, so they use the camelCase names and skip the readers.
 */
const profile = (over: Partial<ProfileText> = {}): ProfileText => ({
  ...(parseProfileText(answer) as ProfileText),
  ...over,
})

describe('reading a profile', () => {
  it('survives the way to the cache and back', () => {
    // Going through real JSON catches values that an in-memory copy would keep but a stored string
    // would lose.
    const stored = JSON.parse(JSON.stringify(profileTextToRaw(profile())))
    expect(parseProfileText(stored)).toEqual(profile())
    expect(profile()).toMatchObject({ realName: '李雷', level: { level: 3, xpToNext: 766 } })
  })

  it('is none without a display name', () => {
    // The last case is otherwise complete, which shows that an empty display name alone is enough
    // to reject a profile.
    for (const value of [null, [], 'x', {}, { ...answer, display_nickname: '' }]) {
      expect(parseProfileText(value)).toBeNull()
    }
  })

  it('takes blanks and wrong kinds for missing texts', () => {
    // The count is a string, not a number, so it is ignored and the default of 3 applies.
    const odd = { display_nickname: '猫', nickname: '  ', bio: 5, nickname_changes_left: '2' }
    expect(parseProfileText(odd)).toMatchObject({ nickname: null, bio: null, nicknameChangesLeft: 3, level: null })
  })
})

// Blank input is no problem, as it stands for having no nickname. The ideographic spaces in the
// sixth row count as blanks and shrink to one, leaving three characters. Two camels pass the
// length check and fail on the character set. The official word is found whatever its case, and
// the message shows it as listed.
it.each([
  ['', null],
  ['   ', null],
  ['a', '昵称要 2～16 个字'],
  ['沙'.repeat(16), null],
  ['沙'.repeat(17), '昵称要 2～16 个字'],
  [' a\u3000\u3000b ', null],
  ['ab!', '昵称只能用中文、英文、数字、下划线'],
  ['🐫🐫', '昵称只能用中文、英文、数字、下划线'],
  ['RANVIK车队', '昵称不能含「Ranvik」'],
  ['小客服', '昵称不能含「客服」'],
])('nickname "%s": %s', (typed, problem) => {
  expect(nicknameProblem(typed)).toBe(problem)
})

it('counts the signature without its doubled blanks', () => {
  expect(bioProblem('跑'.repeat(41))).toBe('签名最多 40 个字')
  // 20 + 2 + 19 makes 41 characters as typed, but 40 once the two blanks become one.
  expect(bioProblem(`${'跑'.repeat(20)}  ${'跑'.repeat(19)}`)).toBeNull()
  // Each camel takes two UTF-16 units, so counting with `length` would give 80 and refuse this.
  expect(bioProblem('🐫'.repeat(40))).toBeNull()
})

it('tells how often the nickname may still be changed', () => {
  const used = { nicknameChangesLeft: 0 }
  // Built from local time, with month index 2 for March, and read back with local getters, so the
  // expected day holds in any time zone.
  const nextChange = new Date(2026, 2, 5, 12).toISOString()
  expect(describeNicknameQuota(null)).toBe('')
  // No changes are left here, yet a missing nickname is checked first.
  expect(describeNicknameQuota(profile({ ...used, nickname: null }))).toBe('第一次填昵称不占修改次数')
  expect(describeNicknameQuota(profile())).toBe('30 天内还能改 1 次')
  expect(describeNicknameQuota(profile({ ...used, nicknameNextChangeAt: nextChange }))).toBe(
    '改名次数已用完，3 月 5 日后可以再改',
  )
  // Both a missing date and one that can't be parsed end as an invalid Date, which gives the
  // general wording instead of NaN in the text.
  for (const nicknameNextChangeAt of [null, '下个月']) {
    expect(describeNicknameQuota(profile({ ...used, nicknameNextChangeAt }))).toBe('改名次数已用完，30 天后可以再改')
  }
})

it('sends only what changed, and an empty text to clear a field', () => {
  const typed = { nickname: '沙丘 上的猫', bio: '周末跑山' }
  expect(buildProfileTextPayload(profile(), typed)).toEqual({})
  expect(buildProfileTextPayload(profile(), { ...typed, bio: ' ' })).toEqual({ bio: '' })
  // With no current profile both fields count as empty, so the blank nickname is no change and is
  // left out.
  expect(buildProfileTextPayload(null, { nickname: '   ', bio: '新  签名' })).toEqual({ bio: '新 签名' })
  // The stored bio has a double blank. Only the typed side is squeezed before comparing, so
  // retyping the same text still sends the tidied one.
  expect(buildProfileTextPayload(profile({ bio: '周末  跑山' }), { ...typed, bio: '周末  跑山' })).toEqual({
    bio: '周末 跑山',
  })
})
