// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { useTask } from './useTask'

test('two taps at once begin one task, and a failed one may be begun again', async () => {
  const { result } = renderHook(() => useTask('没有成功'))
  const task = vi.fn(() => Promise.reject(new Error('网络不通')))
  const { run } = result.current
  await act(async () => expect(await Promise.all([run(task), run(task)])).toEqual([false, false]))
  expect(task).toHaveBeenCalledTimes(1)
  expect(result.current).toMatchObject({ busy: false, error: '网络不通' })
  await act(async () => expect(await run(async () => {})).toBe(true))
  expect(result.current.error).toBeNull()
})
