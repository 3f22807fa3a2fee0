/*
 * Checks how deletion answers and failures are read, and that a failed withdrawal leaves the
 * request standing. The first tests call the pure functions directly; the last one goes through
 * the development server.
 */
import { afterEach, expect, test } from 'vitest'
import { loginWithIdentity } from '@/session/authApi'
import { devServer } from '../../../test/devServer'
import {
  AccountDeletionError,
  cancelDeletion,
  deletionErrorMessage,
  fetchDeletionStatus,
  formatDueDate,
  normalizeDeletionStatus,
} from './accountDeletion'

const server = devServer()
afterEach(() => server.moods.calm())

// In the first row Chinese words win over the status, in the second English ones don't. The list
// in the last row isn't a text, so it is passed over although it contains Chinese.
test.each([
  [429, '还有报名中的活动。', '还有报名中的活动。'],
  [429, 'verification recently sent', '操作太频繁，请稍后再试。'],
  [503, null, '短信暂时发不出去，请稍后再试。'],
  [0, null, '网络不好，请稍后重试。'],
  [400, ['无效'], '没有成功，请稍后重试。'],
])('status %i with %j reads: %s', (status, detail, message) => {
  expect(deletionErrorMessage(status, detail)).toBe(message)
})

test('an answer that says little is a full record', () => {
  const nothing = { status: 'none', dueAt: null, coolingDays: 7, blockers: [], method: 'sms', phoneMasked: null }
  expect(normalizeDeletionStatus(null)).toMatchObject(nothing)
  // An unknown status counts as none, the text '3' isn't taken as a number and leaves 7 days, and
  // the number among the blockers is dropped.
  expect(normalizeDeletionStatus({ status: 'deleted', cooling_days: '3', blockers: [1, '拉力'] })).toMatchObject({
    ...nothing,
    blockers: ['拉力'],
  })
})

test('the day of the deletion is the day on the phone', () => {
  // Built from local time, so the expected day holds in whatever time zone the test runs. Month 2
  // is March, as months count from 0.
  expect(formatDueDate(new Date(2026, 2, 7, 23, 59).toISOString())).toBe('3月7日')
  expect([formatDueDate(null), formatDueDate('soon')]).toEqual(['', ''])
})

test.each([
  ['no connection', () => server.moods.unreachable()],
  ['a login page', () => server.moods.loginPage()],
])('a withdrawal that meets %s says so, and the request stands until one succeeds', async (_, arrange) => {
  const { accessToken, user } = await loginWithIdentity({
    identity: '13800000002',
    password: 'ranvik-demo',
    clientType: 'mobile',
  })
  server.state.deletions.request(user.id)
  arrange()
  // The rejection becomes a value here. Had the call succeeded, this would be a status and fail
  // the next check.
  const failure = await cancelDeletion(accessToken).catch((error) => error)
  expect(failure).toBeInstanceOf(AccountDeletionError)
  expect(failure).toMatchObject({ status: 0, message: '网络不好，请稍后重试。' })
  server.moods.calm()
  expect((await fetchDeletionStatus(accessToken)).status).toBe('pending')
  expect((await cancelDeletion(accessToken)).status).toBe('none')
})
