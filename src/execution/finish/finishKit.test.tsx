// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, renderHook, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { EarlyFinishSheet } from './EarlyFinishSheet'
import { formatRemaining, undoSecondsLeft } from './finishRules'
import { useDeferredFinish } from './useDeferredFinish'

/**
 * Holds the listener that was registered last, so that a test can play the system and call
 * app.change('background') itself. It is hoisted because vi.mock factories run before the ordinary
 * statements of the module.
 */
const app = vi.hoisted(() => ({ change: (_: string) => {} }))
vi.mock('@/platform/appState', () => ({
  onAppStateChange: (listener: (state: string) => void) => {
    app.change = listener
    return () => {}
  },
}))
vi.mock('@/ui/cues', () => ({ tapFeedback: () => {}, warningFeedback: () => {} }))

beforeEach(() => void vi.useFakeTimers())
// Unmounting comes before the real clock returns, so that timers set through the fake clock are
// also cleared through it.
afterEach(() => {
  cleanup()
  vi.useRealTimers()
})

const after = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms))

test('an early finish takes a reason and a hold of three seconds', async () => {
  const onConfirm = vi.fn()
  const sheet = (visible: boolean) => (
    <EarlyFinishSheet
      visible={visible}
      stageName={null}
      waypoints={{ validated: 10, total: 12 }}
      pendingPoints={1_234_567}
      pendingPasses={0}
      onCancel={() => {}}
      onConfirm={onConfirm}
    />
  )
  const { rerender } = render(sheet(true))
  expect(screen.getByText('1,234,567 个点 · 0 条过点')).toBeTruthy()
  expect(screen.getByText(/还有 2 个航点没验证。/)).toBeTruthy()
  // The release goes to the body, so the button need not be found again under a name that may have
  // changed. The 300 ms afterwards give a late confirmation time to show up before the next
  // expectation.
  const hold = async (name: string, ms: number) => {
    fireEvent.mouseDown(screen.getByRole('button', { name }))
    await after(ms)
    fireEvent.mouseUp(document.body)
    await after(300)
  }
  // Without a reason even 4000 ms, longer than the hold of 3000, must confirm nothing. The
  // expectation below covers this press as well as the one that is let go at 2800 ms.
  await hold('先选一个原因', 4000)
  fireEvent.click(screen.getByRole('radio', { name: '车辆故障' }))
  await hold('按住 3 秒，结束本赛段', 2800)
  expect(onConfirm).not.toHaveBeenCalled()
  await hold('按住 3 秒，结束本赛段', 5000)
  expect(onConfirm.mock.calls).toEqual([['车辆故障']])

  // The sheet stays mounted while it is hidden, so the chosen reason has to be cleared on purpose.
  rerender(sheet(false))
  rerender(sheet(true))
  expect(screen.queryAllByRole('radio', { checked: true })).toEqual([])
})

test('a finish counts after ten seconds, once, unless it is taken back', async () => {
  const onFinish = vi.fn()
  const { result, unmount } = renderHook(() => useDeferredFinish(onFinish))
  act(() => result.current.schedule(null))
  await after(9900)
  act(() => result.current.undo())
  await after(20_000)
  expect(onFinish).not.toHaveBeenCalled()

  // The second press replaces the first and starts its own ten seconds. The first would have fired
  // 4000 ms into the wait of 9999, so silence until the last millisecond shows that its timer is
  // gone.
  act(() => result.current.schedule(null))
  await after(6000)
  act(() => result.current.schedule({ early: true, reason: '其他' }))
  await after(9999)
  expect(onFinish).not.toHaveBeenCalled()
  await after(1)
  expect(onFinish.mock.calls).toEqual([[{ early: true, reason: '其他' }, { unmounted: false }]])

  act(() => result.current.schedule(null))
  await after(3000)
  unmount()
  await after(20_000)
  expect(onFinish.mock.calls.slice(1)).toEqual([[null, { unmounted: true }]])
})

test('a finish is kept from its press on, and counts at once when the phone is put away', async () => {
  // Spies take the place of the secure store, which shows when the hook keeps and drops an end.
  const ends = { keep: vi.fn(async () => {}), drop: vi.fn(async () => {}), leftOf: async () => null }
  const onFinish = vi.fn()
  const { result } = renderHook(() => useDeferredFinish(onFinish, { ends, run: 'track-1' }))
  act(() => result.current.schedule(null))
  expect(ends.keep).toHaveBeenCalledWith({ run: 'track-1', note: null, at: Date.now() })
  act(() => result.current.undo())
  expect(ends.drop).toHaveBeenCalledTimes(1)

  act(() => result.current.schedule(null))
  await after(2000)
  await act(async () => app.change('background'))
  expect(onFinish.mock.calls).toEqual([[null, { unmounted: false }]])
  await after(20_000)
  expect(onFinish).toHaveBeenCalledTimes(1)
  // The one drop is that of the undo: carrying a finish out leaves the kept end where it is.
  expect(ends.drop).toHaveBeenCalledTimes(1)
})

// The unit is chosen before rounding: 999.6 stays in metres although it reads 1000. Less than
// nothing to go is shown as 0.
test.each([
  [null, '—'],
  [-20, '0 m'],
  [999.6, '1000 m'],
  [1049, '1.0 km'],
])('%s m to go: %s', (metres, text) => expect(formatRemaining(metres)).toBe(text))

test('the countdown begins at ten and ends at zero', () => {
  // Seconds are rounded up: 900 ms left still read 1, and 500 ms past the deadline are held at 0.
  expect([undoSecondsLeft(10_000, 0), undoSecondsLeft(10_000, 9100), undoSecondsLeft(10_000, 10_500)]).toEqual([
    10, 1, 0,
  ])
})
