import { afterEach, beforeEach, expect, test, vi } from 'vitest'

const MINUTE_MS = 60_000

let boot = 1

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date', 'performance'], now: Date.UTC(2026, 6, 5) })
  vi.resetModules()
  vi.doMock('@/platform/monotonicClock', () => ({
    monotonicNow: () => Math.round(performance.now()),
    bootCount: () => boot,
    countsSleep: true,
  }))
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

const launch = async () => {
  vi.resetModules()
  return { ...(await import('./serverClock')), ...(await import('@/platform/clock')) }
}

test("a stage's time goes on evenly when the phone's clock is corrected, also over an end of the app", async () => {
  let app = await launch()
  app.countSteadily()
  pass(5 * MINUTE_MS)
  const serverTime = () => app.stageNow() + 3 * MINUTE_MS
  const before = serverTime()
  setClockForward(3 * MINUTE_MS)
  expect(serverTime()).toBe(before)
  expect(app.now() + app.offsetToNow(3 * MINUTE_MS)).toBe(before)

  const stored = app.offsetsToStore(TASKS)
  const mark = app.clockMark()
  pass(MINUTE_MS)
  setClockForward(-2 * MINUTE_MS)
  app = await launch()
  const [task] = app.storedOffsets(stored, mark)['event-1'] ?? []
  expect(app.stageNow() + (task?.clockOffsetMs ?? 0)).toBe(before + MINUTE_MS)
  setClockForward(MINUTE_MS)
  expect(app.stageNow() + (task?.clockOffsetMs ?? 0)).toBe(before + MINUTE_MS)
})

test.each([
  ['the phone is switched off', 1],
  ['the file is from version 1.18.0', null],
])('%s: its clock is taken for what it was, until it is set', async (_, by) => {
  let app = await launch()
  app.countSteadily()
  const mark = by === null ? app.readClockMark({ start: 5, onForMs: 7 }) : app.clockMark()
  boot += 1
  setClockForward(-5 * 24 * 60 * MINUTE_MS)
  app = await launch()
  expect(app.storedOffsets(TASKS, mark)).toEqual(TASKS)
  expect(app.stageNow()).toBe(Date.now())
  // Saved again, and the app ends: it still knows no better.
  const again = app.clockMark()
  app = await launch()
  expect(app.storedOffsets(TASKS, again)).toEqual(TASKS)
  setClockForward(5 * 24 * 60 * MINUTE_MS)
  expect(app.stageNow()).toBe(Date.now())
  // Satellites are heard before the file is read.
  app.setTime(Date.now() + 3 * MINUTE_MS)
  expect(app.storedOffsets(TASKS, again)).toEqual({ 'event-1': [{ clockOffsetMs: 0 }] })
})
