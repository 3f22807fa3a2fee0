import { phoneNow, setTime } from '@/platform/clock'
import type { LocationReading } from '@/platform/sensors/location'
import { type GnssEvent, type GnssFix, RanvikTime } from '@/platform/sensors/ranvikTime'
import { inPresentPeriod } from './deviceTime'

// The whole app shares one subscription to the satellite receiver, which lasts while anybody needs it.

/** How long the system's location service may be silent before the receiver's own fixes fill in. @public */
export const FUSED_GRACE_MS = 5000

export type LocationOrigin = 'fused' | 'system'

/** The system's service ("fused") is preferred; the receiver's own fixes ("system") only fill its silence. */
export const pickLocationOrigin = (times: { startedAt: number; lastFusedAt: number | null; now: number }) =>
  times.now - (times.lastFusedAt ?? times.startedAt) < FUSED_GRACE_MS ? 'fused' : 'system'

export function fixToLocation(fix: GnssFix): LocationReading | null {
  const { lat, lng } = fix
  if (lat === null || lng === null || !Number.isFinite(lat) || !Number.isFinite(lng)) return null
  return {
    coords: {
      latitude: lat,
      longitude: lng,
      altitude: fix.altitudeM,
      accuracy: fix.accuracyM,
      altitudeAccuracy: null,
      heading: fix.bearingDeg ?? null,
      speed: fix.speedMps ?? null,
    },
    timestamp: fix.gpsTime,
    mocked: fix.mocked === true,
  }
}

/** `at` is what the phone's clock said when the satellites' was read. */
function tellTime({ gpsTime, at }: GnssFix): void {
  if (gpsTime > 0 && Number.isFinite(at)) setTime(inPresentPeriod(gpsTime) + phoneNow() - at)
}

const listeners = new Set<(event: GnssEvent) => void>()
let nativeListener: { remove(): void } | null = null
let running = false

export const isSystemGnssRunning = (): boolean => running

/** Calls the listener for every event of the receiver until the returned function is called. */
export function acquireSystemGnss(listener: (event: GnssEvent) => void): () => void {
  // A function of its own for each holder, so that nobody releases somebody else's subscription.
  const held = (event: GnssEvent) => listener(event)
  listeners.add(held)
  if (RanvikTime) {
    nativeListener ??= RanvikTime.addListener('onGnss', (event) => {
      if (event.kind === 'fix' && !event.mocked) tellTime(event)
      for (const each of [...listeners]) each(event)
    })
    running ||= Boolean(RanvikTime.startGnss())
  }
  return () => {
    if (!listeners.delete(held) || listeners.size > 0) return
    nativeListener?.remove()
    nativeListener = null
    RanvikTime?.stopGnss()
    running = false
  }
}

/** The receiver's first fix, or null when it doesn't run or the time is over. */
export function waitForSystemFix(timeoutMs: number): Promise<LocationReading | null> {
  if (!RanvikTime) return Promise.resolve(null)
  return new Promise((resolve) => {
    const finish = (reading: LocationReading | null) => {
      clearTimeout(timer)
      release()
      resolve(reading)
    }
    const timer = setTimeout(() => finish(null), timeoutMs)
    const release = acquireSystemGnss((event) => {
      const reading = event.kind === 'fix' ? fixToLocation(event) : null
      if (reading) finish(reading)
    })
    if (!running) finish(null)
  })
}
