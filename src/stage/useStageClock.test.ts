// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { expect, onTestFinished, test, vi } from 'vitest'
import { useStageClock } from './useStageClock'

const MINUTE_MS = 60_000

test('a phone that was three minutes ahead, and is set right during the countdown, starts nobody early', () => {
  vi.useFakeTimers({ now: Date.UTC(2026, 6, 5) })
  onTestFinished(() => void vi.useRealTimers())
  const start = Date.now() + 5 * MINUTE_MS
  const seen: number[] = []
  renderHook(() =>
    seen.push(
      useStageClock(
        () => true,
        (time) => (time < start ? start : null),
      ),
    ),
  )
  // Small steps, each in its own `act`, let React render and renew its effects between ticks.
  const pass = (ms: number) => {
    for (let passed = 0; passed < ms; passed += 100) act(() => vi.advanceTimersByTime(100))
  }
  pass(MINUTE_MS + 500)
  // 3:59.5 minutes were left, and now it is 6:59.5. A timeout kept from before would report the
  // start within the next five minutes. After them 1:59.5 are left, so the last two minutes pass
  // the start.
  vi.setSystemTime(Date.now() - 3 * MINUTE_MS)
  pass(5 * MINUTE_MS)
  expect(seen).not.toContain(start)
  pass(2 * MINUTE_MS)
  expect(seen).toContain(start)
})
