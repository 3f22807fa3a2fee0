/*
 * Runs the clock store against a made-up phone and faked time. `phone` is the shared state between
 * the replaced native module and the tests: it keeps the listener that the store registers and the
 * hosts that it asks, and a test swaps `phone.answer` to choose the reply. Tests hold the clock or
 * call `syncNtp`, then send fixes, advance the timers or set the system time, and read back the
 * source and the corrected time. The store keeps its last correction in the module itself, so each
 * test needs a fresh import.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { GnssEvent, NetworkTime } from '@/platform/sensors/ranvikTime'

/** The phone's native side: what the time servers answer, and who listens to the satellites. */
const phone = {
  listener: null as ((event: GnssEvent) => void) | null,
  asked: [] as string[],
  // Fields given here override the defaults in `ntpSync`; an empty object means a good answer with
  // offset 0.
  answer: (_host: string): Partial<NetworkTime> => ({}),
}

vi.mock('@/platform/sensors/ranvikTime', () => ({
  RanvikTime: {
    addListener(_: string, listener: (event: GnssEvent) => void) {
      phone.listener = listener
      return { remove: () => (phone.listener = null) }
    },
    startGnss: () => true,
    stopGnss: () => {},
    elapsedRealtime: () => performance.now(),
    bootCount: () => 1,
    // The host is noted before the answer is made, so an `answer` that looks at
    // `phone.asked.length` sees 1 during the first question.
    async ntpSync(host: string) {
      phone.asked.push(host)
      return { offsetMs: 0, roundTripMs: 40, at: Date.now(), ...phone.answer(host) }
    },
  },
}))

const NOON = Date.UTC(2027, 0, 1, 4)

let clock: typeof import('./clockStore')

// `resetModules` must come before the import, else the store would still carry the correction of
// the test before.
beforeEach(async () => {
  vi.useFakeTimers({ now: NOON })
  vi.resetModules()
  Object.assign(phone, { asked: [], answer: () => ({}) })
  clock = await import('./clockStore')
})
afterEach(() => vi.useRealTimers())

/**
 * The fix is stamped with the phone's present time, so it is fresh when it arrives. Without a
 * listener nothing happens.
 */
const hearSatellites = (offsetMs: number, more: object = {}) =>
  phone.listener?.({ kind: 'fix', offsetMs, at: Date.now(), accuracyM: 4, altitudeM: 1100, ...more } as GnssEvent)

/**
 * Lets waiting promises finish without moving the time, so expected values can still be counted
 * from `NOON`.
 */
const settle = () => vi.advanceTimersByTimeAsync(0)

test('runs while somebody holds it, each release counts once', async () => {
  const first = clock.acquireClock()
  const second = clock.acquireClock()
  await settle()
  expect(phone.asked).toHaveLength(1)
  first()
  first()
  expect(phone.listener).not.toBeNull()
  // Ten minutes is `NTP_FRESH_MS`, so the sync timer fires once and makes the second question. It
  // still runs because the doubled `first()` has not used up the hold of `second`.
  await vi.advanceTimersByTimeAsync(600_000)
  expect(phone.asked).toHaveLength(2)
  second()
  expect(phone.listener).toBeNull()
  await vi.advanceTimersByTimeAsync(1_200_000)
  expect(phone.asked).toHaveLength(2)
})

test('satellites first, then the network; a tunnel brings no old error back', async () => {
  expect([clock.currentTimeSource().kind, clock.correctedNow()]).toEqual(['device', NOON])
  phone.answer = () => ({ offsetMs: 2900 })
  clock.acquireClock()
  await settle()
  expect([clock.currentTimeSource().kind, clock.correctedNow()]).toEqual(['ntp', NOON - 2900])
  hearSatellites(3000)
  // Were this made-up fix counted, the median of 3000 and 90000 would put the offset at 46500.
  hearSatellites(90_000, { mocked: true })
  expect([clock.currentTimeSource().kind, clock.correctedNow()]).toEqual(['gps', NOON - 3000])
  // Without a network time to fall back on, the fix is too old after 5 seconds and the last
  // corrected time has to carry on: 60000 passed minus the 3000 known error gives 57000.
  clock.useClockStore.setState({ ntp: null })
  await vi.advanceTimersByTimeAsync(60_000)
  expect([clock.currentTimeSource().kind, clock.correctedNow()]).toEqual(['device', NOON + 57_000])
})

test('once the phone has another time, old references are dropped and the servers asked again', async () => {
  clock.acquireClock()
  await settle()
  hearSatellites(0)
  phone.answer = () => ({ offsetMs: 120_000 })
  vi.setSystemTime(NOON + 120_000)
  // The check timer has not fired yet, but the source is already distrusted, and the time counted
  // on from the last correction ignores the jump of the phone.
  expect([clock.currentTimeSource().kind, clock.correctedNow()]).toEqual(['device', NOON])
  await vi.advanceTimersByTimeAsync(1000)
  expect(clock.useClockStore.getState()).toMatchObject({ gps: null, gpsSamples: [], ntp: { offsetMs: 120_000 } })
  expect([clock.currentTimeSource().kind, clock.correctedNow()]).toEqual(['ntp', NOON + 1000])
})

test('an answer from before the change of the time is asked for anew', async () => {
  phone.answer = () => {
    // The phone jumps while the first question is under way, so its offset of 0 is stale. Keeping
    // it would give `NOON + 5000`; the repeated question brings 5000 and cancels the jump.
    if (phone.asked.length === 1) vi.setSystemTime(NOON + 5000)
    return { offsetMs: phone.asked.length === 1 ? 0 : 5000 }
  }
  clock.acquireClock()
  await settle()
  expect(clock.correctedNow()).toBe(NOON)
})

test('a time server makes no satellite time from before the change look good again', async () => {
  clock.acquireClock()
  await settle()
  hearSatellites(0)
  // The network puts the phone's clock back by two minutes, and its time server answers at once.
  phone.answer = () => ({ offsetMs: -120_000 })
  vi.setSystemTime(NOON - 120_000)
  // After the step back the old fix has an age of -120000 ms, which passes as fresh. `syncNtp`
  // must therefore drop it before noting its own correction, else the offset of 0 would win.
  await clock.useClockStore.getState().syncNtp()
  expect(clock.correctedNow()).toBe(NOON)
  // The old sample must be gone too: a median of 0 and -120000 would be a minute off.
  hearSatellites(-120_000)
  expect(clock.correctedNow()).toBe(NOON)
})

test.each([
  ['a slow server', () => ({ roundTripMs: 501 }), '网络太慢，同步不准'],
  ['a silent one', () => Promise.reject(new Error('x Timed out.')), '连不上授时服务器'],
  ['no network', () => Promise.reject(new Error('no route')), '网络对时失败，请检查网络'],
])('%s gives way to the next', async (_, answer, ntpError) => {
  const { syncNtp } = clock.useClockStore.getState()
  const { RanvikTime } = await import('@/platform/sensors/ranvikTime')
  const ask = vi.spyOn(RanvikTime as never as { ntpSync(host: string): unknown }, 'ntpSync')
  ask.mockImplementation(async () => ({ offsetMs: 7, at: NOON, ...(await answer()) }))
  // The second call returns at once because the first is already syncing, so two questions mean
  // one for each server, not two.
  await Promise.all([syncNtp(), syncNtp()])
  expect(ask).toHaveBeenCalledTimes(2)
  expect(clock.useClockStore.getState()).toMatchObject({ ntp: null, ntpStatus: 'error', ntpError })
  // The limit itself is still good: 501 ms sends the question on to the second server, whose 500
  // ms is taken and clears the error.
  ask.mockImplementation(async (host) => ({
    offsetMs: 7,
    roundTripMs: host === clock.NTP_SERVERS[1] ? 500 : 501,
    at: NOON,
  }))
  await syncNtp()
  expect(clock.useClockStore.getState()).toMatchObject({ ntp: { offsetMs: 7 }, ntpStatus: 'idle', ntpError: null })
})
