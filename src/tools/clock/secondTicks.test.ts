/*
 * Checks the second ticks by writing down each sound in `heard`, while `error.ms` shifts the
 * corrected time against the faked clock that the timers follow.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { startSecondTicks } from './secondTicks'

const heard: string[] = []
const error = { ms: 0 }

vi.mock('@/ui/cues', () => ({ tick: () => heard.push('tick'), longTick: () => heard.push('long') }))
vi.mock('./clockStore', () => ({ correctedNow: () => Date.now() - error.ms }))

beforeEach(() => {
  heard.length = 0
  vi.useFakeTimers({ now: Date.UTC(2027, 0, 1, 4, 59, 57, 400) })
})
afterEach(() => vi.useRealTimers())

test('each second sounds once, the whole minute longer', async () => {
  const stop = startSecondTicks()
  await vi.advanceTimersByTimeAsync(599)
  expect(heard).toEqual([])
  // The clock is corrected just before the second: the timer comes too early for it.
  error.ms = 30
  // The timer due at 58.000 finds only 57.970, so it waits 30 ms more instead of sounding early.
  await vi.advanceTimersByTimeAsync(3431)
  expect(heard).toEqual(['tick', 'tick', 'long', 'tick'])
  stop()
  await vi.advanceTimersByTimeAsync(5000)
  expect(heard).toHaveLength(4)
})

test('the ticks go on when the clock is put back', async () => {
  error.ms = 0
  const stop = startSecondTicks()
  // The first timer finds 49:58 instead of 59:58 and stays silent, then aims for 49:59 rather than
  // waiting ten minutes.
  error.ms = 600_000
  await vi.advanceTimersByTimeAsync(4000)
  expect(heard).toHaveLength(3)
  stop()
})
