import { requireOptionalNativeModule } from 'expo'

/** A fix of the phone's satellite receiver, past the system's location service. */
export interface GnssFix {
  kind: 'fix'
  lat: number | null
  lng: number | null
  altitudeM: number | null
  accuracyM: number | null
  bearingDeg: number | null
  speedMps: number | null
  /** The fix's GNSS time, ms since the epoch; old receivers are whole rollover periods behind. */
  gpsTime: number
  mocked: boolean
  /** Device clock minus GNSS time, ms; positive when the phone is ahead. */
  offsetMs: number
  /** Device time of the sample, ms. */
  at: number
}

type Constellations = Partial<Record<'beidou' | 'gps' | 'glonass' | 'galileo' | 'qzss', number>>

export interface GnssSatellites {
  kind: 'satellites'
  usedTotal: number
  visible: Constellations
  used: Constellations
}

export type GnssEvent = GnssFix | GnssSatellites

export interface NetworkTime {
  /** Device clock minus network time, ms. */
  offsetMs: number
  roundTripMs: number
  /** Device time of the measurement, ms. */
  at: number
}

/** What the native side offers; it stands in modules/ranvik-device. */
export interface RanvikTimeModule {
  addListener(event: 'onGnss', listener: (event: GnssEvent) => void): { remove(): void }
  /**
   * True when listening has started. False without permission or receiver, and while location is switched off; in that
   * last case fixes come by themselves once it is on.
   */
  startGnss(): boolean
  stopGnss(): void
  /** ms since the phone was switched on, its sleep included. No change of the time touches it. */
  elapsedRealtime(): number
  /** How often the phone was switched on; null when the system doesn't tell. */
  bootCount(): number | null
  /**
   * Asks so many times and takes the quickest answer; each may take `timeoutMs`. Rejects with a message that holds
   * "timed out" when the server doesn't answer in time.
   */
  ntpSync(host: string, count: number, timeoutMs: number): Promise<NetworkTime>
  /** True when the restart of the app is under way. */
  restartApp?(): boolean
}

/** The app's own native module for the satellite receiver; null in a build without it. */
export const RanvikTime = requireOptionalNativeModule<RanvikTimeModule>('RanvikTime')

/** Whether `monotonicNow` counts the phone's sleep. Where it doesn't, sleep looks as if somebody had put the clock forward. */
export const countsSleep: boolean = RanvikTime !== null
