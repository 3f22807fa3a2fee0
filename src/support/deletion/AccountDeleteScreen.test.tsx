// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { useLiveJourney } from '@/explore/liveJourney'
import { useAuthStore } from '@/session/authStore'
import { AppDialogHost } from '@/ui/dialogs/AppDialogHost'
import { LINYUAN, restoreDrives, SUHE, signIn } from '../../../test/accounts'
import { devServer } from '../../../test/devServer'
import { router } from '../../../test/expoRouter'
import { AccountDeleteScreen } from './AccountDeleteScreen'

// Vitest lifts this above the imports, so the modules loaded for the screen already get the
// replacement.
vi.mock('@/capture/recordedDrive', () => ({ isDriveRecorded: () => false }))

const server = devServer()

// One server serves all tests here, so records and refusals of one would reach into the next.
beforeEach(() => {
  server.state.reset()
  server.moods.calm()
})
afterEach(async () => {
  cleanup()
  // Who signs in in somebody's place would be asked.
  await useAuthStore.getState().logout()
})

/**
 * The heading is part of ExplainStep, which needs a loaded status. Waiting for it means that the
 * answer has arrived before a test presses anything.
 */
async function open(phone: string) {
  await signIn(phone)
  render(<AccountDeleteScreen />)
  await screen.findByText('注销后无法恢复')
}
const press = (label: string) => fireEvent.click(screen.getByText(label))
const type = (placeholder: string, text: string) =>
  fireEvent.change(screen.getByPlaceholderText(placeholder), { target: { value: text } })

test('whoever is still registered for an event is told which, and gets no further', async () => {
  await open(LINYUAN)
  expect(screen.getByText(/^你在「祁连山高原探索拉力赛」还有报名/)).toBeTruthy()
  // The box is ticked so that only the registration can be what keeps the button disabled.
  press('我已了解上述后果')
  press('下一步：短信验证')
  expect(screen.queryByPlaceholderText('6 位验证码')).toBeNull()
})

test('with a code: asked for, confirmed, signed out', async () => {
  await open(SUHE)
  await restoreDrives('user-suhe')
  // Pressed before the box is ticked: the step must not change.
  press('下一步：短信验证')
  expect(screen.queryByPlaceholderText('6 位验证码')).toBeNull()
  press('我已了解上述后果')
  press('下一步：短信验证')
  expect(screen.getByText('验证码会发送到 138****0002')).toBeTruthy()

  // Only the first request for a code is refused, so the second press below succeeds and also has
  // to clear the notice.
  server.moods.refuse(503, { path: '/send-code', times: 1 })
  press('获取验证码')
  await screen.findByText('短信暂时发不出去，请稍后再试。')
  press('获取验证码')
  await screen.findByText(/^\d+ 秒后重发$/)
  expect(screen.queryByText('短信暂时发不出去，请稍后再试。')).toBeNull()

  type('6 位验证码', '000000')
  press('确认注销')
  await screen.findByText('验证码不正确或已失效，请重新输入。')
  // The spaces around the code check that submit trims it. A change event sets the value directly,
  // so the field's limit of 6 characters doesn't cut it.
  type('6 位验证码', ` ${server.state.deletions.codes.waiting(SUHE)} `)
  press('确认注销')
  await screen.findByText(/^7 天冷静期后（\d+月\d+日）正式注销。/)
  press('知道了')
  await waitFor(() => expect(router.push).toHaveBeenCalledWith('/(tabs)/discover'))
  expect(useAuthStore.getState().session).toBeNull()
})

test('with the password, exactly as typed; who then stays signed in stays on the page', async () => {
  server.state.deletions.method = 'password'
  await open(SUHE)
  press('我已了解上述后果')
  press('下一步：确认密码')
  expect(screen.queryByText('获取验证码')).toBeNull()
  // The leading space has to reach the server: unlike a code, a password isn't trimmed, and with
  // the space it is a wrong one.
  type('登录密码', ' ranvik-demo')
  press('确认注销')
  await screen.findByText('登录密码不正确，请重新输入。')
  const [sent] = server.state.requestsTo('/deletion').filter(({ method }) => method === 'POST')
  expect(sent?.body).toEqual({ password: ' ranvik-demo' })

  type('登录密码', 'ranvik-demo')
  press('确认注销')
  await screen.findByText(/^7 天冷静期后/)
  // With a live journey, signing out asks first. Cancelling that dialog keeps the user signed in,
  // the case in which the page must stay.
  useLiveJourney.setState({ live: { userId: 'user-suhe', routeName: '黑戈壁', isPaused: false } })
  await restoreDrives('user-suhe')
  render(<AppDialogHost />)
  press('知道了')
  await screen.findByText(/轨迹会停下来/)
  // The router mock is shared, and an earlier test has already called it.
  router.push.mockClear()
  press('取消')
  await waitFor(() => expect(screen.queryByText(/轨迹会停下来/)).toBeNull())
  expect(router.push).not.toHaveBeenCalled()
  // This store outlives the test; a journey left in it would make a later sign-out ask as well.
  useLiveJourney.setState({ live: null })
})

test('without a connection the page says so; without a user it asks for one', async () => {
  await signIn(SUHE)
  // Set after signing in, since this refusal isn't limited to a path.
  server.moods.refuse(500)
  render(<AccountDeleteScreen />)
  await screen.findByText('没有成功，请稍后重试。')
  cleanup()
  await useAuthStore.getState().logout()
  render(<AccountDeleteScreen />)
  expect(screen.getByText('登录后才能注销账号。')).toBeTruthy()
})
