// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { NetworkRequestError } from '@/server/apiRequest'
import { useAuthStore } from '@/session/authStore'
import { LoadFailed } from './LoadFailed'
import { useLoaded } from './useLoaded'

// Unmounts the page, so that its listeners don't ask on in the next test, and gives back the real
// clock that some tests replace.
afterEach(() => {
  cleanup()
  vi.useRealTimers()
})

interface Try {
  token: string
  answer: (text: string) => void
  fail: (error: Error) => void
}

/** Each try waits until the test answers it. */
let tries: Try[] = []
beforeEach(() => {
  tries = []
})

/**
 * Null makes a guest. Only `user.id` is filled in, since that is all `useLoaded` reads of the
 * session; the cast covers the rest.
 */
const signIn = (id: string | null) =>
  act(() => useAuthStore.setState({ session: id === null ? null : ({ user: { id } } as never) }))

/**
 * Without `asks` the key is null and nothing is loaded. `token` is no part of the key; it is only
 * recorded, to show which render's `load` a try came from.
 */
function Page({ asks = true, token = '' }) {
  const load = () => new Promise<string>((answer, fail) => tries.push({ token, answer, fail }))
  const loaded = useLoaded(asks ? 'level' : null, load, '没有加载出来。')
  return (
    <>
      <p>{loaded.data ?? (loaded.isLoading ? '正在加载' : '空')}</p>
      <LoadFailed {...loaded} />
    </>
  )
}

/**
 * The async `act` also lets the promise callbacks run and React render, so what follows sees the
 * settled page.
 */
const settle = (step: () => void) => act(async () => step())

test('another token of the same user loads nothing anew; the next try takes it', async () => {
  const { rerender } = render(<Page token="first" />)
  rerender(<Page token="second" />)
  // Key and user are unchanged, so the question stays the same one and the new `load` waits for
  // the next try.
  expect(tries).toHaveLength(1)
  await settle(() => tries[0]?.fail(new Error()))
  screen.getByText('没有加载出来。')
  fireEvent.click(screen.getByText('重试'))
  expect(tries.map((one) => one.token)).toEqual(['first', 'second'])
  await settle(() => tries[1]?.answer('等级 5'))
  screen.getByText('等级 5')
  expect(screen.queryByText('没有加载出来。')).toBeNull()
})

test("another user sees nothing of the one before, whose late answer doesn't count, and a guest neither", async () => {
  signIn('a')
  const { rerender } = render(<Page />)
  await settle(() => tries[0]?.answer('甲的资料'))
  signIn('b')
  expect(screen.queryByText('甲的资料')).toBeNull()
  signIn(null)
  // The tries are a's, b's and the guest's, in this order. The answer of b arrives when the
  // guest's question is on show, which is still waiting.
  await settle(() => tries[1]?.answer('乙的资料'))
  screen.getByText('正在加载')
  rerender(<Page asks={false} />)
  screen.getByText('空')
})

test('what the network stopped is tried again when it returns, and with growing waits before', async () => {
  vi.useFakeTimers()
  render(<Page />)
  const fail = () => settle(() => tries.at(-1)?.fail(new NetworkRequestError()))
  await fail()
  await act(() => vi.advanceTimersByTimeAsync(5000))
  // The first failure is followed by a new try within 5 seconds; the second isn't even after 9,
  // which shows that the wait has grown.
  expect(tries).toHaveLength(2)
  await fail()
  await act(() => vi.advanceTimersByTimeAsync(9000))
  expect(tries).toHaveLength(2)

  act(() => void window.dispatchEvent(new Event('online')))
  expect(tries).toHaveLength(3)
  // A try that hangs since before the return isn't waited for.
  act(() => void window.dispatchEvent(new Event('online')))
  expect(tries).toHaveLength(4)
  await settle(() => tries[3]?.answer('到了'))
  // The third try fails after the fourth has answered, and must not displace that answer.
  await settle(() => tries[2]?.fail(new NetworkRequestError()))
  screen.getByText('到了')
  act(() => void window.dispatchEvent(new Event('online')))
  expect(tries).toHaveLength(5)
})

test('a refusal that has ended is forgotten within a minute, and until then the page stands still', async () => {
  vi.useFakeTimers()
  render(<Page />)
  await settle(() => tries[0]?.fail(new Error('没有权限')))
  await act(() => vi.advanceTimersByTimeAsync(60_000))
  // A second try is under way by now, yet the button reads as at rest, not as retrying: the page
  // doesn't show tries made by themselves after a refusal.
  screen.getByText('重试')
  await settle(() => tries[1]?.answer('等级 5'))
  expect(screen.queryByText('没有权限')).toBeNull()
  screen.getByText('等级 5')
})
