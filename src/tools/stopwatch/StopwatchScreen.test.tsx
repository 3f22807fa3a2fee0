// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { StopwatchScreen } from './StopwatchScreen'

vi.mock('expo-router', () => import('../../../test/expoRouter'))

beforeEach(() => void vi.useFakeTimers())
afterEach(() => {
  cleanup()
  vi.useRealTimers()
})

/**
 * `act` lets React apply the updates that the timers set off before anything is queried.
 */
const pass = (ms: number) => act(() => vi.advanceTimersByTime(ms))
const key = (name: string) => screen.getByRole('button', { name })

/**
 * The held time passes between down and up, so it becomes part of the simulated clock.
 */
function press(name: string, heldMs: number): void {
  const button = key(name)
  fireEvent.mouseDown(button)
  pass(heldMs)
  fireEvent.mouseUp(button)
  fireEvent.click(button)
}

// The lap is pressed 1000 ms after the start went down and the stop 2000 ms after it, so the held
// times don't show. The keys 继续 and 清零 then fall into the second of rest; after another 900 ms 清零
// works.
test('a press counts from when the finger came down, and a second one after the stop does nothing', () => {
  render(<StopwatchScreen />)
  press('开始', 150)
  pass(850)
  press('分段', 400)
  expect(screen.getByText('00:01.000')).toBeTruthy()
  pass(600)
  press('停止', 300)
  press('继续', 60)
  press('清零', 60)
  pass(900)
  expect(screen.getByText('00:02.000')).toBeTruthy()
  expect(screen.getByText('第 1 段')).toBeTruthy()
  press('清零', 60)
  expect(screen.queryByText('第 1 段')).toBeNull()
})
