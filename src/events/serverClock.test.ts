import { afterEach, beforeEach, expect, test, vi } from 'vitest'

const MINUTE_MS = 60_000

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date', 'performance'], now: Date.UTC(2026, 6, 5) })
  vi.resetModules()
})
afterEach(() => vi.useRealTimers())

const pass = (ms: number) => vi.advanceTimersByTime(ms)
const setClockForward = (ms: number) => vi.setSystemTime(Date.now() + ms)

const TASKS = { 'event-1': [{ clockOffsetMs: 3 * MINUTE_MS }] }

test.each([
  ['the quicker answer counts', { offsetMs: 900, tookMs: 2000 }, { offsetMs: 100, tookMs: 200 }, 100],
  ['a slow one changes nothing', { offsetMs: 100, tookMs: 200 }, { offsetMs: -3900, tookMs: 8000 }, 100],
  [
    'unless the server goes by another time now',
    { offsetMs: 100, tookMs: 200 },
    { offsetMs: 60_100, tookMs: 900 },
    60_100,
  ],
])('%s', async (_, known, latest, expected) => {
  const { betterOffset } = await import('./serverClock')
  expect(betterOffset(known, latest).offsetMs).toBe(expected)
})

test("a stage's time goes on evenly when the phone's clock is corrected, also over an end of the app", async () => {
  let app = { ...(await import('./serverClock')), ...(await import('@/platform/monotonicClock')) }
  pass(5 * MINUTE_MS)
  const serverTime = () => app.steadyNow() + 3 * MINUTE_MS
  const before = serverTime()
  setClockForward(3 * MINUTE_MS)
  expect(serverTime()).toBe(before)
  expect(app.offsetToPhone(3 * MINUTE_MS)).toBe(0)

  const stored = app.offsetsToStore(TASKS)
  const mark = app.clockMark()
  pass(MINUTE_MS)
  setClockForward(-2 * MINUTE_MS)
  vi.resetModules()
  app = { ...(await import('./serverClock')), ...(await import('@/platform/monotonicClock')) }
  const [task] = app.storedOffsets(stored, mark)['event-1'] ?? []
  expect(app.steadyNow() + (task?.clockOffsetMs ?? 0)).toBe(before + MINUTE_MS)
})

test('after the phone was switched off its clock is taken for what it was', async () => {
  const { storedOffsets } = await import('./serverClock')
  const mark = { start: Date.now() - 60 * MINUTE_MS, onForMs: 40 * MINUTE_MS }
  expect(storedOffsets(TASKS, mark)).toEqual(TASKS)
  expect(storedOffsets(TASKS, null)).toEqual(TASKS)
})
