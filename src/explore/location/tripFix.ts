import { normalizeDeviceTime } from '@/capture/sources/deviceTime'
import type { LocationReading } from '@/platform/sensors/location'
import type { Position } from '../trip/exploreTrip'

/** Where the user is on the way. */
export interface TripFix extends Position {
  accuracyM: number | null
  /** Clockwise from north. */
  headingDeg: number | null
  speedMps: number | null
  /** In ms since the epoch, by the clock of whoever found the position. */
  at: number
  /** When the fix came, by the app's own clock. */
  arrivedAt?: number
  isMock: boolean
}

export type Moment = Pick<TripFix, 'at' | 'arrivedAt'>

/** The moment from which the age of a fix is counted. */
export const arrivalOf = ({ at, arrivedAt = at }: Moment): number => arrivedAt

/** Services that don't know a heading or a speed give a negative one. */
const knownOrNull = (value: number | null) => (typeof value === 'number' && value >= 0 ? value : null)

export const tripFixOf = ({ coords, timestamp, mocked }: LocationReading, now: number): TripFix => ({
  lat: coords.latitude,
  lng: coords.longitude,
  accuracyM: coords.accuracy ?? null,
  headingDeg: knownOrNull(coords.heading),
  speedMps: knownOrNull(coords.speed),
  at: normalizeDeviceTime(timestamp, now),
  arrivedAt: now,
  isMock: mocked === true,
})

/** Clocks that are farther apart than this can't be compared. */
export const CLOCKS_AGREE_MS = 2000

/** A check-in takes no position that came longer ago. */
const FRESH_MS = 20_000

export const isTripFixFresh = (fix: TripFix | null, now: number): fix is TripFix =>
  fix !== null && now - arrivalOf(fix) <= FRESH_MS

/** Whether a fix is older than the one that came just before it. After a longer time any fix counts. */
export const isOvertaken = (fix: TripFix, before: TripFix | null): boolean =>
  before !== null && fix.at < before.at && Math.abs(arrivalOf(fix) - arrivalOf(before)) < CLOCKS_AGREE_MS
