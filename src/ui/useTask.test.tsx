// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { NetworkRequestError } from '@/server/apiRequest'
import { confirmed } from '@/server/confirmed'
import { useAuthStore } from '@/session/authStore'
import { useDialogStore } from './dialogs/dialogs'
import { useTask } from './useTask'

afterEach(() => vi.useRealTimers())

test('two taps at once begin one task, and a failed one may be begun again', async () => {
  const { result } = renderHook(() => useTask('没有成功'))
  const task = vi.fn(() => Promise.reject(new Error('网络不通')))
  const { run } = result.current
  // Both calls use the `run` of one render, so the `busy` of that render couldn't hold back the
  // second. It gives false, like the first one that failed.
  await act(async () => expect(await Promise.all([run(task), run(task)])).toEqual([false, false]))
  expect(task).toHaveBeenCalledTimes(1)
  expect(result.current).toMatchObject({ busy: false, error: '网络不通' })
  await act(async () => expect(await run(async () => {})).toBe(true))
  expect(result.current.error).toBeNull()
})

test('a change that nobody answered takes its failure back when it turns out to be made, unless the user went on', async () => {
  vi.useFakeTimers()
  const noAnswer = () => Promise.reject(new NetworkRequestError())
  const look = vi.fn<() => Promise<string>>().mockImplementation(noAnswer)
  // The change and the look at its outcome both go unanswered at first, so nobody knows yet
  // whether it was made.
  const change = () => confirmed<string>(noAnswer, look)
  const { result } = renderHook(() => useTask('', '没有取消成功'))
  const dialogs = () => useDialogStore.getState().queue.map(({ title }) => title)
  const done = vi.fn()
  const fail = () => act(async () => expect(await result.current.run(change, done)).toBe(false))

  await fail()
  expect(dialogs()).toEqual(['没有取消成功'])
  look.mockResolvedValue('已取消')
  // A later look finds the change made: the dialog leaves the queue, the error is cleared, and
  // `done` gets what the look gave.
  await act(() => vi.advanceTimersByTimeAsync(5000))
  expect([dialogs(), result.current.error, done.mock.calls]).toEqual([[], null, [['已取消']]])

  look.mockImplementation(noAnswer)
  await fail()
  look.mockResolvedValue('已取消')
  // This is how the user goes on. Even ten minutes later the second dialog is still there, and
  // `done` keeps its one call from before.
  act(() => result.current.clearError())
  await act(() => vi.advanceTimersByTimeAsync(600_000))
  expect([dialogs(), done.mock.calls.length]).toEqual([['没有取消成功'], 1])
})

test('for who signs out meanwhile nothing follows: the next user may look at the same page', async () => {
  const as = (id: string | null) => useAuthStore.setState({ session: id === null ? null : ({ user: { id } } as never) })
  const { result } = renderHook(() => useTask('没有成功', '没有加入成功'))
  const done = vi.fn()
  // The queue outlives a test, and the one above leaves a dialog in it, so only the difference
  // counts.
  const dialogs = useDialogStore.getState().queue.length
  // Success and failure alike must give false once the user has changed during the task.
  for (const refusal of [null, new Error('名额已满')]) {
    as('lin')
    const task = async () => {
      as('su')
      if (refusal) throw refusal
    }
    await act(async () => expect(await result.current.run(task, done)).toBe(false))
  }
  expect([done.mock.calls, result.current.error, useDialogStore.getState().queue.length]).toEqual([[], null, dialogs])
  as(null)
  // From nobody to a user, as in a sign-in, the task still counts as done.
  await act(async () => expect(await result.current.run(async () => as('lin'), done)).toBe(true))
  as(null)
})
