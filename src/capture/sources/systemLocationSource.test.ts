/*
 * Drives the phone's location source against a simulated phone whose two feeds, the system service
 * and the satellite receiver, are callbacks that the tests call by hand. Timers are faked from a
 * fixed instant, and each test collects the points of a fresh source. The cases cover the choice
 * between the feeds, a stop or failure during a start, the notice after a silence, and a phone
 * clock that jumps.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { LocationReading } from '@/platform/sensors/location'
import type { GnssEvent } from '@/platform/sensors/ranvikTime'
import type { SourcePoint } from '../trackPoint'

// The phone: what its services answer, and the doors through which positions come.
const phone = vi.hoisted(() => ({
  permission: Promise.resolve({ granted: true, canAskAgain: true, android: { accuracy: 'fine' } }),
  services: true,
  lastKnown: null as LocationReading | null,
  fused: null as ((reading: LocationReading) => void) | null,
  watchFails: null as ((reason: string) => void) | null,
  gnss: null as ((event: GnssEvent) => void) | null,
  clockErrorMs: 0,
}))

vi.mock('@/consent/permissions/permissions', () => ({ requestLocationWithRationale: () => phone.permission }))
vi.mock('@/platform/permissions', () => ({ locationPermission: { check: () => phone.permission } }))
vi.mock('@/platform/sensors/location', () => ({
  locationServicesEnabled: async () => phone.services,
  locationProviders: async () => ({ available: true, gps: true, network: false }),
  lastKnownPosition: async () => phone.lastKnown,
  // Never settles, so that no position comes from here and the tests decide when one arrives.
  currentPosition: () => new Promise(() => {}),
  watchPosition: async (onPosition: typeof phone.fused, onError: typeof phone.watchFails) => {
    phone.fused = onPosition
    phone.watchFails = onError
    return () => {
      // Cleared on release, so that `phone.fused` shows whether the watch is still held.
      phone.fused = null
    }
  },
}))
vi.mock('@/platform/sensors/ranvikTime', () => ({
  countsSleep: true,
  RanvikTime: {
    addListener: (_: string, listener: typeof phone.gnss) => {
      phone.gnss = listener
      return { remove: () => (phone.gnss = null) }
    },
    startGnss: () => true,
    stopGnss: () => {},
    // Takes the steps of the wall clock out again: this counter runs on evenly while the date
    // jumps.
    elapsedRealtime: () => Date.now() - phone.clockErrorMs,
    bootCount: () => 1,
  },
}))

const { createMockLocationGpsSource } = await import('./systemLocationSource')

const START = Date.UTC(2026, 10, 12, 8)

const reading = (timestamp: number, latitude = 40): LocationReading => ({
  coords: { latitude, longitude: 94, altitude: 1100, accuracy: 4, altitudeAccuracy: null, heading: null, speed: 12 },
  timestamp,
})

const fix = (gpsTime: number, lat: number | null = 40) =>
  ({ kind: 'fix', lat, lng: 94, accuracyM: 6, bearingDeg: 10, speedMps: 11, gpsTime, mocked: false }) as GnssEvent

let points: SourcePoint[]
let source: ReturnType<typeof createMockLocationGpsSource>

beforeEach(() => {
  vi.useFakeTimers({ now: START })
  // The phone is shared by all tests, so what one of them broke is mended before the next.
  Object.assign(phone, { services: true, lastKnown: null })
  phone.permission = Promise.resolve({ granted: true, canAskAgain: true, android: { accuracy: 'fine' } })
  points = []
  source = createMockLocationGpsSource()
  source.subscribe((point) => points.push(point))
})

afterEach(async () => {
  // Comes before the real timers return, since a timer made under the fake ones has to be cleared
  // under them.
  await source.stop()
  vi.useRealTimers()
})

test('native fixes fill in only while the system service is silent', async () => {
  await source.start()
  phone.fused?.(reading(START))
  vi.advanceTimersByTime(4999)
  // After 4999 ms the silence is still below `FUSED_GRACE_MS`, so this fix is held back. At 5000
  // ms the fix without a latitude gives no point, and the complete one does.
  phone.gnss?.(fix(START + 4999))
  vi.advanceTimersByTime(1)
  phone.gnss?.(fix(START + 5000, null))
  phone.gnss?.(fix(START + 5000))
  // Has the same time as the native fix just taken, and is expected to add no second point.
  phone.fused?.(reading(START + 5000))
  phone.fused?.(reading(START + 6000))
  phone.gnss?.(fix(START + 6500))
  expect(points.map((point) => [point.device_time - START, point.source])).toEqual([
    [0, 'system_location'],
    [5000, 'system_gnss'],
    [6000, 'system_location'],
  ])
  // The reading's heading is null, which has to leave the field out instead of passing null on.
  expect(points[0]).not.toHaveProperty('bearing')
})

test('a stop while the permission is being asked for leaves everything off', async () => {
  let answer = (_: never) => {}
  phone.permission = new Promise((resolve) => {
    answer = resolve as never
  })
  const started = source.start()
  await source.stop()
  // The permission is granted only after the stop, so the start must notice on waking that it is
  // no longer wanted.
  answer({ granted: true } as never)
  await started
  expect((await source.getStatus()).state).toBe('stopped')
  expect([phone.fused, phone.gnss]).toEqual([null, null])
})

test.each([
  ['前台定位权限被拒绝。', () => (phone.permission = Promise.resolve({ granted: false }) as never)],
  ['系统定位服务未开启。', () => (phone.services = false)],
  ['没有这个服务', () => (phone.permission = Promise.reject(new Error('没有这个服务')))],
])('a start that can not work says why: %s', async (lastError, breakPhone) => {
  // Runs inside the test because `beforeEach` would undo a phone that was broken earlier.
  breakPhone()
  // Resolves even when the start fails: the reason is found in the status, where the outside
  // receiver's source rejects.
  await source.start()
  expect(await source.getStatus()).toMatchObject({ state: 'error', started: false, lastError })
})

test('eight seconds without a position are explained, and a position ends the notice', async () => {
  await source.start()
  // No feed has spoken since the start. The notice is put together from the phone's answers, and
  // `passive` is unknown because the simulated providers leave it out.
  vi.advanceTimersByTime(8000)
  expect((await source.getStatus()).lastError).toBe(
    '系统定位未返回坐标（权限=fine，gps=true, network=false, passive=unknown）。',
  )
  phone.fused?.(reading(START + 9000))
  expect(await source.getStatus()).toMatchObject({ state: 'running', lastError: null })
})

test('a phone that begins five days behind, and is set right by the network, dates the points of an outside receiver', async () => {
  const { now, setUnderWay } = await import('@/platform/clock')
  const set = (ms: number) => {
    phone.clockErrorMs += ms
    vi.setSystemTime(Date.now() + ms)
    // Reads the app's clock right after the jump, so that it meets the phone at each setting.
    now()
  }
  const FIVE_DAYS_MS = 5 * 24 * 3_600_000
  set(-FIVE_DAYS_MS)
  setUnderWay('track', true)
  await source.start()
  set(FIVE_DAYS_MS)
  // With a clock still five days behind, `normalizeDeviceTime` would find this time beyond its
  // 24-hour tolerance and return the phone's time instead.
  phone.fused?.({ ...reading(START + 60_000), mocked: true })
  setUnderWay('track', false)
  expect(points).toMatchObject([{ device_time: START + 60_000 }])
})
