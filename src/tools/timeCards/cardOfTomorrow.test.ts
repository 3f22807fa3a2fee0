/*
 * Checks that a target for tomorrow, saved in the evening, still lies at the right moment in the
 * morning after a satellite fix, both with a correct phone clock and with one five days behind.
 * The real clock, store and card code run on fake time, with the native time module mocked.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { GnssEvent } from '@/platform/sensors/ranvikTime'
import * as disk from '../../../test/platform/files'

/**
 * Keeps the listener that the app registers, so the test can send a satellite event by hand.
 */
const phone = { satellites: null as ((event: GnssEvent) => void) | null }

vi.mock('@/platform/sensors/ranvikTime', () => ({
  countsSleep: true,
  RanvikTime: {
    addListener: (_: string, listener: (event: GnssEvent) => void) => {
      phone.satellites = listener
      return { remove: () => {} }
    },
    startGnss: () => true,
    stopGnss: () => {},
    elapsedRealtime: () => performance.now(),
    bootCount: () => 1,
    // Network time fails, which leaves the satellites as the source of a correction.
    ntpSync: () => Promise.reject(new Error('timed out')),
  },
}))

const HOUR_MS = 3_600_000
/** 20:00 in Beijing. */
const EVENING = Date.UTC(2026, 9, 4, 12)

beforeEach(async () => {
  // Files from one case could otherwise be loaded by `hydrate` in the next.
  for (const name of await disk.listFiles('')) await disk.deleteFile(name)
})
afterEach(() => void vi.useRealTimers())

test.each([
  ['is right', 0],
  ['is five days behind, after an empty battery', -5 * 24 * HOUR_MS],
])('a time card for tomorrow, written in the evening on a phone whose clock %s', async (_, errorMs) => {
  vi.useFakeTimers({ toFake: ['Date', 'performance'], now: EVENING + errorMs })
  // Clock and store keep state in their modules, so each case imports fresh ones, after the fake
  // time is set.
  vi.resetModules()
  const { setTime, now } = await import('@/platform/clock')
  const { useToolsStore } = await import('@/tools/toolsStore')
  const { acquireClock, correctedNow } = await import('@/tools/clock/clockStore')
  const { targetFor } = await import('@/tools/timeCards/timeCards')
  // The stage of the afternoon was driven with satellites, so the app knows the time.
  setTime(EVENING)
  expect(now()).toBe(EVENING)
  await useToolsStore.getState().hydrate()
  acquireClock()
  // As `CardSheet` saves it, in a tent without satellites.
  const targetAt = targetFor('07:30', { actualAt: null, oldTarget: null, previousTarget: null, now: correctedNow() })
  useToolsStore.getState().setControls(() => [{ id: 'a', name: 'TC1', targetAt, driveMs: null, actualAt: null }])

  // In the morning.
  vi.setSystemTime(EVENING + errorMs + 11 * HOUR_MS)
  phone.satellites?.({ kind: 'fix', offsetMs: errorMs, gpsTime: EVENING + 11 * HOUR_MS, at: Date.now() } as GnssEvent)
  const [card] = useToolsStore.getState().controls
  // It is 07:00 now and the target is 07:30, hence half an hour, give or take three minutes.
  expect(((card?.targetAt ?? 0) - correctedNow()) / HOUR_MS).toBeCloseTo(0.5, 1)
})
