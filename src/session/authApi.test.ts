/*
 * Runs the sign-in calls against a development server whose mood a test can set, and checks what
 * the user reads and how a failure is classed. Refusals come as an `AuthRequestError` with the
 * status; a lost connection has none.
 */
import { afterEach, expect, test } from 'vitest'
import { isNetworkRequestError } from '@/server/apiRequest'
import { devServer } from '../../test/devServer'
import { loginWithIdentity, loginWithSmsCode, refreshAuthSession, requestSmsLoginCode } from './authApi'

const server = devServer()

// A refusal set by one test would otherwise meet the requests of the next.
afterEach(() => server.moods.calm())

const byPassword = () => loginWithIdentity({ identity: '13800000001', password: 'ranvik-demo', clientType: 'mobile' })
const sendCode = () => requestSmsLoginCode('13800000001')
const byCode = () => loginWithSmsCode({ phone: '13800000001', code: '000000' })
const renew = () => refreshAuthSession('none')

// The 200 row fails because the reader gives null without `resend_after_seconds`, and such a
// status falls to 'request'. `renew` shows 'invalid credentials' untranslated, since its `explain`
// doesn't look in the table.
test.each([
  ['a known reason in Chinese', byPassword, 429, 'too many failed login attempts', /^登录失败次数过多/, 'request'],
  ['an unknown reason as it came', byPassword, 403, '账号审核中', '账号审核中', 'unauthorized'],
  ['no reason', byPassword, 500, '', '登录失败，请检查账号和密码。', 'server'],
  ['no reason', byCode, 400, '', '登录失败，请检查验证码。', 'request'],
  ['a known reason in Chinese', sendCode, 503, 'verification delivery unavailable', /^短信服务暂未开通/, 'server'],
  ['an answer without the waiting time', sendCode, 200, '', '验证码发送失败，请稍后重试。', 'request'],
  ['the reason as it came', renew, 401, 'invalid credentials', 'invalid credentials', 'unauthorized'],
  ['no reason', renew, 403, '', '登录已过期，请重新登录后恢复联网功能。', 'unauthorized'],
])('a refusal shows %s', async (_, request, status, detail, message, kind) => {
  server.moods.refuse(status, { detail })
  // The failure becomes the value; a request that went through would fail the match below.
  const error = await request().catch((reason) => reason)
  expect(error).toMatchObject({ name: 'AuthRequestError', kind, status })
  expect(error.message).toEqual(typeof message === 'string' ? message : expect.stringMatching(message))
})

// The address is in the text only in a development build that is online, so both have to hold
// here.
test('without a connection the text says where the server was looked for, and the failure is known as one of the network', async () => {
  server.moods.unreachable()
  const error = await sendCode().catch((reason) => reason)
  expect(error).toMatchObject({
    kind: 'network',
    status: null,
    message: expect.stringMatching(/^发送验证码请求未连接到服务：http/),
  })
  // Without this, `meaningOf` would take the null status for 'refused' instead of 'later'.
  expect(isNetworkRequestError(error)).toBe(true)
})

test('an SMS code tells how long it holds and when the next may be asked for', async () => {
  expect(await sendCode()).toEqual({ expiresInSeconds: 300, resendAfterSeconds: 60 })
})
