// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { useCountdown } from './useCountdown'

/**
 * Hoisted, because the mock below is moved above the imports and needs it.
 */
const clock = vi.hoisted(() => ({ time: 0 }))
vi.mock('@/platform/monotonicClock', async (original) => ({
  ...(await original<object>()),
  monotonicNow: () => clock.time,
}))

afterEach(() => void vi.useRealTimers())

test('goes on while another app is in front, where timers stand still', () => {
  vi.useFakeTimers()
  const { result } = renderHook(useCountdown)
  const seconds = () => result.current[0]
  const pass = (ms: number, { inFront = true } = {}) =>
    act(() => {
      // The clock moves before the timers, since the timer's callback reads it.
      clock.time += ms
      if (inFront) vi.advanceTimersByTime(ms)
    })
  act(() => result.current[1](60))
  pass(1000)
  pass(1000)
  expect(seconds()).toBe(58)
  pass(40_000, { inFront: false })
  pass(1000)
  // 43 of the 60 seconds have passed: 2 + 40 + 1.
  expect(seconds()).toBe(17)
  pass(90_000, { inFront: false })
  pass(1000)
  // By now 134 seconds have passed; what is left is held at 0.
  expect(seconds()).toBe(0)
})
