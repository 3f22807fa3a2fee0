// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { usePrivacyStore } from '@/consent/privacyStore'
import { useAuthStore } from '@/session/authStore'
import { wantToSignInAgain } from '@/ui/screen/signInAgain'
import { signIn } from '../../../test/accounts'
import { devServer } from '../../../test/devServer'
import { ProfileScreen } from './ProfileScreen'

// A bare word stands in for the signed-in page: seeing it means that the sign-in got through, and
// the page's own requests stay out of the server's list.
vi.mock('./SignedInProfile', () => ({ SignedInProfile: () => '已登录' }))

const server = devServer()
const PHONE = '13800000001'

// The second argument replaces the whole auth state instead of merging into it, so no session is
// carried over from the test before. Hydration is set as done, or the screen would show its
// waiting header and no form.
beforeEach(() => {
  server.state.reset()
  server.moods.calm()
  usePrivacyStore.setState({ status: 'agreed' })
  useAuthStore.setState({ ...useAuthStore.getInitialState(), isHydrated: true }, true)
})
afterEach(cleanup)

const type = (placeholder: string, text: string) =>
  fireEvent.change(screen.getByPlaceholderText(placeholder), { target: { value: text } })
const press = (label: string) => fireEvent.click(screen.getByText(label))
const agreeToTerms = () => fireEvent.click(screen.getByRole('checkbox'))
/**
 * Throws when the field isn't on the screen, so it also proves that the form is there.
 */
const typed = (placeholder: string) => (screen.getByPlaceholderText(placeholder) as HTMLInputElement).value

test('by password: a wrong one is named and stays, the right one opens the profile', async () => {
  render(<ProfileScreen />)
  agreeToTerms()
  type('邮箱或手机号', PHONE)
  type('密码', 'wrong')
  press('继续')
  await screen.findByText('账号或密码错误。')
  expect(typed('密码')).toBe('wrong')

  type('密码', 'ranvik-demo')
  const button = screen.getByText('继续')
  // Three taps in one go, with no waiting between them. The request list below has a single 200
  // after the 401, so the extra taps must not send anything.
  act(() => {
    for (let tap = 0; tap < 3; tap++) button.click()
  })
  await screen.findByText('已登录')
  expect(server.state.requestsTo('/auth/login').map(({ status }) => status)).toEqual([401, 200])

  // After a sign-out the form still knows who it was, but not the password.
  await act(() => useAuthStore.getState().logout())
  // What was typed lives in the screen's useSignIn, not in the form, and so outlasts the signed-in
  // page that took the form's place.
  expect([typed('邮箱或手机号'), typed('密码')]).toEqual([PHONE, ''])
})

test('nothing is sent before the terms are agreed to', async () => {
  render(<ProfileScreen />)
  press('注册')
  // A number with country code and space has to be accepted as well.
  type('手机号', `+86 ${PHONE}`)
  press('获取验证码')
  press('取消')
  // Cancelling must neither send the request nor tick the box.
  expect(server.state.requests).toEqual([])
  expect(screen.getByRole('checkbox').getAttribute('aria-checked')).toBe('false')

  press('获取验证码')
  // Agreeing ticks the box and goes on with the code request that was waiting; the button isn't
  // pressed a second time.
  press('同意并继续')
  await screen.findByText('验证码已发送，5 分钟内有效。')
  expect(screen.getByRole('checkbox').getAttribute('aria-checked')).toBe('true')
})

test('by SMS code, with the wait before the next one', async () => {
  render(<ProfileScreen />)
  agreeToTerms()
  // A mistyped password, left in the field on purpose: the end of this test checks that it is
  // gone.
  type('密码', 'ranvik-dmeo')
  press('忘记密码？用手机验证码登录')
  type('手机号', '2380000')
  // The number is too short, and the message is expected at once, without waiting for an answer.
  press('获取验证码')
  expect(screen.getByText('请输入正确的手机号。')).toBeTruthy()

  type('手机号', PHONE)
  press('获取验证码')
  // The countdown takes the place of the button's label. Pressing it must do nothing, which the
  // count of one request below confirms.
  fireEvent.click(await screen.findByText(/^\d+ 秒后重发$/))
  const secondsLeft = () => Number.parseInt(screen.getByText(/秒后重发$/).textContent ?? '', 10)
  const before = secondsLeft()
  // Waits for real seconds to pass, since no fake timers are set here.
  await waitFor(() => expect(secondsLeft()).toBeLessThan(before))
  expect(server.state.requestsTo('/send-code')).toHaveLength(1)

  type('验证码', '12345')
  // Five digits are turned down on the phone; the six wrong ones after them get their message only
  // after a wait.
  press('继续')
  expect(screen.getByText('请输入 6 位验证码。')).toBeTruthy()
  type('验证码', '000000')
  press('继续')
  await screen.findByText('验证码不正确，请重新输入。')
  type('验证码', server.state.accounts.codeFor(PHONE) ?? '')
  press('继续')
  await screen.findByText('已登录')

  // The next user of the phone doesn't find the password that was tried first.
  await act(() => useAuthStore.getState().logout())
  expect(typed('验证码')).toBe('')
  // The password field belongs to the other method, so the form has to be switched back before it
  // can be read.
  press('改用密码登录')
  expect(typed('密码')).toBe('')
})

test('another method starts without the old error, another tab keeps it', async () => {
  render(<ProfileScreen />)
  agreeToTerms()
  // Empty fields are enough to bring up the error that this test follows.
  press('继续')
  await screen.findByText('账号或密码错误。')
  press('注册')
  expect(screen.getByText('手机号注册')).toBeTruthy()
  // Changing the tab leaves the error standing; only the change of method further down clears it.
  expect(screen.getByText('账号或密码错误。')).toBeTruthy()
  expect(screen.queryByText('改用密码登录')).toBeNull()
  press('登录')
  press('改用密码登录')
  expect(screen.queryByText('账号或密码错误。')).toBeNull()
})

test('a code that could not be asked for may be asked for again', async () => {
  server.moods.refuse(503, { detail: 'verification delivery failed' })
  render(<ProfileScreen />)
  agreeToTerms()
  press('注册')
  type('手机号', PHONE)
  press('获取验证码')
  await screen.findByText('短信发送失败，请稍后重试。')
  // The plain label is back instead of a countdown, so a failed request doesn't start the wait.
  expect(screen.getByText('获取验证码')).toBeTruthy()
})

test('who signs in again keeps the form while the network comes and goes', async () => {
  await signIn(PHONE)
  // The session has to be ended by the server rather than signed out: it stays in the store, and
  // the form shows only because it is asked for.
  server.state.accounts.revokeTokens()
  await useAuthStore.getState().revalidate()
  render(<ProfileScreen />)
  act(() => wantToSignInAgain(true))
  type('邮箱或手机号', PHONE)
  // As when the user comes back from reading the code in another app.
  server.moods.unreachable()
  // The failed check changes the connection status. The form must survive that, since only a
  // status of online, or no session at all, counts as being back.
  await act(() => useAuthStore.getState().revalidate())
  expect(typed('邮箱或手机号')).toBe(PHONE)
})

test('what stands on the tab before anybody can sign in', async () => {
  useAuthStore.setState({ isHydrated: false })
  render(<ProfileScreen />)
  expect(screen.getByText('正在确认账号状态')).toBeTruthy()
  // Browsing is looked at before hydration, so its notice replaces the waiting header although the
  // session is still not restored.
  act(() => usePrivacyStore.setState({ status: 'browse' }))
  await waitFor(() => expect(screen.getByText('当前是基础浏览模式')).toBeTruthy())
  expect(screen.queryByText('正在确认账号状态')).toBeNull()
})
