import type { LocationOrigin } from '@/capture/sources/systemGnss'
import type { LocationReading } from '@/platform/sensors/location'

/** Phones that don't know a value leave it out or make it negative. */
const known = (value: number | null) => (typeof value === 'number' && value >= 0 ? value : null)

export const toLocation = ({ coords }: LocationReading, origin: LocationOrigin, at: number) => ({
  lat: coords.latitude,
  lng: coords.longitude,
  accuracyM: coords.accuracy ?? null,
  altitudeM: coords.altitude ?? null,
  speedMps: known(coords.speed),
  headingDeg: known(coords.heading),
  origin,
  /** When it came, by the corrected clock. */
  at,
})

/** The last position as the tools see it. */
export type ToolLocation = ReturnType<typeof toLocation>

/** A position that is older says nothing about now; nor does one from before the clock was put back. */
const FRESH_MS = 3000

export const isToolFixFresh = (location: ToolLocation | null, now: number): location is ToolLocation =>
  location !== null && Math.abs(now - location.at) < FRESH_MS
