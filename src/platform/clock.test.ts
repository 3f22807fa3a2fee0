/*
 * Drives the clock module through wrong settings, restarts and a dead battery, with time under the
 * tests' control. The variables right, boot and bootedAt describe the real world and feed the
 * mocked monotonic clock, while the faked Date plays the phone's clock. Each restart imports the
 * module again, so that it must find its state in the stored file.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import * as files from '../../test/platform/files'

// A phone whose clock is wrong, is set, and begins anew with an empty battery. `right` is what a right clock says.

const MINUTE_MS = 60_000
const HOUR_MS = 60 * MINUTE_MS
const DAY_MS = 24 * HOUR_MS
const START = Date.UTC(2026, 6, 5, 2)

let right = START
let boot = 1
let bootedAt = START - HOUR_MS
let clock: typeof import('./clock')
let moves: number[] = []

/**
 * Real time passes: both clocks move. setPhone moves the phone's clock alone.
 */
const pass = (ms: number) => {
  right += ms
  vi.setSystemTime(Date.now() + ms)
}
const setPhone = (ms: number) => vi.setSystemTime(Date.now() + ms)

async function restart() {
  // Without this the import below would return the module already loaded, with its state in
  // memory.
  vi.resetModules()
  vi.doMock('../../test/platform/files', () => files)
  vi.doMock('./monotonicClock', () => ({
    monotonicNow: () => right - bootedAt,
    bootCount: () => boot,
    countsSleep: true,
  }))
  clock = await import('./clock')
  // Confirmations arrive with 0 and are left out, so that moves holds real corrections only.
  clock.onTimeSet((ms) => ms !== 0 && moves.push(ms))
}

async function batteryDies(phoneIsWrongBy: number) {
  boot += 1
  // The monotonic clock starts at zero again, and the new boot number tells the module so.
  bootedAt = right
  vi.setSystemTime(right + phoneIsWrongBy)
  await restart()
}

beforeEach(async () => {
  // Only Date is faked; timers and promises run as usual.
  vi.useFakeTimers({ toFake: ['Date'], now: START })
  await files.deleteFile('ranvik-clock.json')
  right = START
  boot += 1
  bootedAt = START - HOUR_MS
  moves = []
  await restart()
})
afterEach(() => vi.useRealTimers())

const error = () => clock.now() - right

test('without a recording the phone counts, which the network sets right', async () => {
  setPhone(-HOUR_MS)
  expect(error()).toBe(-HOUR_MS)
  setPhone(HOUR_MS)
  expect(error()).toBe(0)
  await restart()
  expect(error()).toBe(0)
})

test('satellites know better until the phone is set or begins anew', async () => {
  setPhone(-5 * DAY_MS)
  clock.setTime(right)
  pass(MINUTE_MS)
  expect(error()).toBe(0)
  await restart()
  expect([error(), clock.isTimeSure()]).toEqual([0, true])
  setPhone(5 * DAY_MS)
  expect([error(), clock.isTimeSure()]).toEqual([0, false])
})

// The phone is set twice, once while the app runs and once just before a restart.
test.each([-HOUR_MS, HOUR_MS, 5 * DAY_MS])('while something is recorded nobody moves the time by %i', async (ms) => {
  setPhone(-HOUR_MS)
  clock.setUnderWay('trip', true)
  const begunAt = clock.now()
  pass(MINUTE_MS)
  setPhone(ms)
  pass(MINUTE_MS)
  expect(clock.now() - begunAt).toBe(2 * MINUTE_MS)
  setPhone(ms)
  await restart()
  pass(MINUTE_MS)
  expect(clock.now() - begunAt).toBe(3 * MINUTE_MS)
  expect(moves).toEqual([])
  // With ms at -1 h the phone is now 3 h behind. The recording had made up for 2 h of it, so
  // satellites move the time by the 1 h that was wrong from the start.
  clock.setTime(right)
  expect([error(), moves]).toEqual([0, [HOUR_MS]])
  // Where satellites were never heard, the phone counts again afterwards.
  clock.setUnderWay('trip', false)
  expect(error()).toBe(0)
})

test('after the last recording the phone counts again where no satellites were heard', () => {
  setPhone(-HOUR_MS)
  clock.setUnderWay('track', true)
  setPhone(HOUR_MS)
  expect(error()).toBe(-HOUR_MS)
  clock.setUnderWay('track', false)
  expect(error()).toBe(0)
})

test('after an empty battery it is no earlier than what was recorded, and only what came since moves', async () => {
  const since: number[] = []
  clock.setTime(right)
  clock.setUnderWay('trip', true)
  pass(HOUR_MS)
  const recordedAt = clock.now()
  pass(10 * MINUTE_MS)
  await batteryDies(-5 * DAY_MS)
  clock.onTimeSet((_, from) => since.push(from))
  clock.notBefore(recordedAt)
  // The phone woke 5 days behind. notBefore lifts the time to the last recorded moment, which
  // leaves the 10 minutes before the battery died still missing.
  expect(clock.now()).toBe(recordedAt)
  pass(MINUTE_MS)
  clock.setTime(right)
  expect([error(), moves, since]).toEqual([0, [10 * MINUTE_MS], [recordedAt]])
})

test('a time that satellites had never told moves as a whole, also after an empty battery', async () => {
  setPhone(-HOUR_MS)
  clock.setUnderWay('trip', true)
  await batteryDies(-HOUR_MS)
  const since: number[] = []
  clock.onTimeSet((_, from) => since.push(from))
  clock.setTime(right)
  // No moment was ever sure, so since is minus infinity and the whole recording moves.
  expect([error(), since]).toEqual([0, [Number.NEGATIVE_INFINITY]])
})

test('a clock that was set back while the app was closed is noticed by whoever asks first', async () => {
  clock.setUnderWay('trip', true)
  const recordedAt = clock.now()
  setPhone(-HOUR_MS)
  await restart()
  // The module first notices the hour by itself, so that nothing is missing any more and the hour
  // isn't added twice.
  clock.notBefore(recordedAt)
  expect(error()).toBe(0)
})

test('a phone that was switched off in between, and set while the app was closed, gives a trip no hour more', async () => {
  clock.setUnderWay('trip', true)
  await batteryDies(0)
  // Stores the new boot number. Without it the restart would take the changed clock for a fresh
  // start and keep the extra hour.
  clock.notBefore(clock.now())
  setPhone(HOUR_MS)
  await restart()
  expect(error()).toBe(0)
})
