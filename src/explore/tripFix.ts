import type { LocationReading } from '@/platform/location'
import type { Position } from './exploreTrip'

/** Where the user is on the way. */
export interface TripFix extends Position {
  accuracyM: number | null
  /** Clockwise from north. */
  headingDeg: number | null
  speedMps: number | null
  /** In ms since the epoch. */
  at: number
  isMock: boolean
}

/** Services that don't know a heading or a speed give a negative one. */
const knownOrNull = (value: number | null) => (typeof value === 'number' && value >= 0 ? value : null)

export const tripFixOf = ({ coords, timestamp, mocked }: LocationReading, now: number): TripFix => ({
  lat: coords.latitude,
  lng: coords.longitude,
  accuracyM: coords.accuracy ?? null,
  headingDeg: knownOrNull(coords.heading),
  speedMps: knownOrNull(coords.speed),
  at: timestamp || now,
  isMock: mocked === true,
})
