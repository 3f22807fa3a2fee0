/*
 * Checks the rules for pen names, the form's check and payload, and the reading of submissions,
 * all on plain functions without a server or a screen.
 */
import { expect, test } from 'vitest'
import {
  buildSubmissionPayload,
  defaultPenName,
  EMPTY_SUBMISSION_FORM,
  latestOfEachStory,
  parseSiteSubmissions,
  submissionFormError,
  submissionHint,
  validatePenName,
} from './siteSubmission'

/**
 * The wording of validatePenName is repeated here, so both places change together.
 */
const LENGTH = '署名要 2～16 个字，只能用中英文、数字、下划线'
const RESERVED = '署名不能冒用官方名义，请换一个'

// Spaces are squeezed before the check, so the fourth name passes as 山路 老张. Seventeen characters
// are one too many.
test.each([
  ['山路老张', null],
  ['张', LENGTH],
  ['山路老张!', LENGTH],
  [' 山路　\n 老张 ', null],
  ['字'.repeat(17), LENGTH],
  ['RanVik车队', RESERVED],
  ['沙漠客服', RESERVED],
])('the pen name "%s"', (name, message) => {
  expect(validatePenName(name)).toBe(message)
})

// The nickname is tried first. 官方小张 fails as official, 张 and 李 are too short, and 用户123 is turned
// down only by the caller's own test.
test('the first of the user’s names that passes is proposed', () => {
  expect(defaultPenName({ nickname: '官方小张', displayNickname: ' 山路  老张 ' })).toBe('山路 老张')
  expect(defaultPenName({ nickname: '张', displayNickname: '李' })).toBe('')
  expect(defaultPenName({ nickname: '用户123', displayNickname: '老张' }, (name) => !name.startsWith('用户'))).toBe(
    '老张',
  )
  expect(defaultPenName(null)).toBe('')
})

test('the form says what it lacks, and sends no more than was agreed to', () => {
  const form = { ...EMPTY_SUBMISSION_FORM, penName: '张' }
  // Consent is missing too, but the name is reported first.
  expect(submissionFormError(form)).toBe(LENGTH)
  expect(submissionFormError({ ...form, anonymous: true })).toBe('请先阅读并同意投稿说明')
  // The score card is still true from the defaults, yet goes out as false without the event name.
  const agreed = { ...form, consent: true, anonymous: true, showEventName: false }
  expect(submissionFormError(agreed)).toBeNull()
  expect(buildSubmissionPayload(agreed, 'v2')).toEqual({
    anonymous: true,
    pen_name: null,
    show_event_name: false,
    include_score_card: false,
    consent: true,
    license_version: 'v2',
  })
})

test('a list keeps the valid submissions, one for each story', () => {
  const submissions = parseSiteSubmissions({
    submissions: [
      { id: 9, story_id: 's1', status: 'rejected' },
      { id: 8, story_id: 's1', status: 'withdrawn' },
      { id: 7, story_id: 's2', status: 'lost' },
      null,
    ],
  })
  // 'lost' is no known status and null has no id, which leaves 9 and 8, both of s1.
  expect(submissions).toHaveLength(2)
  const [latest] = latestOfEachStory(submissions)
  expect(latest).toMatchObject({ id: '9', statusLabel: 'rejected' })
  expect(latest && submissionHint(latest)).toBe('没有通过审核：未说明原因。修改后可以重新投稿。')
})
