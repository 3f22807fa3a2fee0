// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { Text } from 'react-native'
import { afterEach, expect, test, vi } from 'vitest'
import { useAuthStore } from '@/session/authStore'
import { location, router } from '../../test/expoRouter'
import { AppScreen, LoginRequiredNotice, Panel, PrimaryButton, SecondaryButton } from './screenKit'

// The router mock is shared by the tests here, so calls left over from one case would spoil the
// exact call lists of the next.
afterEach(() => {
  cleanup()
  vi.clearAllMocks()
})

const SIGN_IN = { name: '登录 / 注册' }
/**
 * Empty, because these cases only ask whether there is a session, not what is in it.
 */
const session = {} as NonNullable<ReturnType<typeof useAuthStore.getState>['session']>

// The button takes a hydrated store without a session. Before hydration nobody knows yet whether
// the user is signed in, and on the two profile paths it stays away even from a guest.
test.each([
  { isHydrated: true, session: null, pathname: '/trips', shown: true },
  { isHydrated: false, session: null, pathname: '/trips', shown: false },
  { isHydrated: true, session, pathname: '/trips', shown: false },
  { isHydrated: true, session: null, pathname: '/profile', shown: false },
  { isHydrated: true, session: null, pathname: '/profile-edit', shown: false },
])(
  'the way to the sign-in forms: $pathname, hydrated $isHydrated, a session: $session',
  ({ shown, pathname, ...state }) => {
    useAuthStore.setState(state)
    location.pathname = pathname
    render(<AppScreen />)
    const button = screen.queryByRole('button', SIGN_IN)
    expect(button !== null).toBe(shown)
    if (button) fireEvent.click(button)
    // Comparing the whole list of calls also proves that a single press leads there once, and that
    // nothing navigates where the button is missing.
    expect(router.push.mock.calls).toEqual(shown ? [['/(tabs)/profile']] : [])
  },
)

test('a screen can do without the way to the sign-in forms', () => {
  useAuthStore.setState({ isHydrated: true, session: null })
  location.pathname = '/trips'
  render(<AppScreen hideAuthButton />)
  expect(screen.queryByRole('button', SIGN_IN)).toBeNull()
})

// The second half presses the same button once enabled, which shows that it was `disabled` that
// held back the first press and not a handler that was never wired up.
test.each([PrimaryButton, SecondaryButton])('a disabled button can not be pressed', (Button) => {
  const onPress = vi.fn()
  const { rerender } = render(<Button label="下载" disabled onPress={onPress} />)
  fireEvent.click(screen.getByRole('button', { name: '下载' }))
  expect(onPress).not.toHaveBeenCalled()
  rerender(<Button label="下载" onPress={onPress} />)
  fireEvent.click(screen.getByRole('button', { name: '下载' }))
  expect(onPress).toHaveBeenCalledOnce()
})

test('what came of an action: a failure stays until it is closed or tried again, a success goes by itself', () => {
  vi.useFakeTimers()
  const { rerender } = render(<AppScreen outcome={{ error: '网络不通，联网后再试。' }} />)
  // A minute passes, and the next line still finds the button that closes the failure: `getByRole`
  // throws when there is none.
  act(() => void vi.advanceTimersByTime(60_000))
  fireEvent.click(screen.getByRole('button', { name: '关闭提示' }))
  expect(screen.queryByRole('alert')).toBeNull()
  // The error goes away in between, so the same text can be shown again although it was closed
  // before.
  rerender(<AppScreen outcome={{ error: null }} />)
  // With both given, the failure is the one that is told.
  rerender(<AppScreen outcome={{ error: '网络不通，联网后再试。', done: '已保存。' }} />)
  expect(screen.getByRole('alert').textContent).toBe('网络不通，联网后再试。')
  rerender(<AppScreen outcome={{ done: '已保存。' }} />)
  expect(screen.getByRole('alert').textContent).toBe('已保存。')
  // Ten seconds are enough for a success to go, where the failure above outlasted sixty.
  act(() => void vi.advanceTimersByTime(10_000))
  expect(screen.queryByRole('alert')).toBeNull()

  // Refused at once, and once more at the next press.
  for (const told of [{}, {}]) {
    // The text is the same in both rounds and only `told` is a new object. The second round has to
    // bring the message back after it was closed, or there would be no button to press.
    rerender(<AppScreen outcome={{ error: '标题不能为空', told }} />)
    fireEvent.click(screen.getByRole('button', { name: '关闭提示' }))
    expect(screen.queryByRole('alert')).toBeNull()
  }
  // Fake timers would otherwise stay in place for the tests below.
  vi.useRealTimers()
})

test('a panel without a title has no header at all', () => {
  // Subtitle and action are passed on purpose: without a title neither may appear, so the content
  // is the only text left.
  const { container } = render(
    <Panel icon="map-outline" subtitle="副标题" headerAction={<Text>操作</Text>}>
      <Text>内容</Text>
    </Panel>,
  )
  expect(container.textContent).toBe('内容')
})

test('the sign-in notice says where to sign in, and leads there when asked to', () => {
  const { rerender } = render(<LoginRequiredNotice />)
  expect(screen.getByText(/^点击右上角“登录 \/ 注册”/)).toBeTruthy()
  expect(screen.queryByRole('button')).toBeNull()
  // A body of its own takes the place of the standard text, which points to a button at the top
  // right.
  rerender(<LoginRequiredNotice body="登录后查看成绩。" showAction />)
  expect(screen.queryByText(/^点击右上角/)).toBeNull()
  fireEvent.click(screen.getByRole('button', SIGN_IN))
  expect(router.push).toHaveBeenCalledWith('/(tabs)/profile')
})
