import { now } from '@/platform/clock'
import { bootCount, monotonicNow } from '@/platform/monotonicClock'
import { isFields } from '@/server/readers'

/** A point of a track. The names are the wire names: a batch carries the records as they are. */
export interface NormalizedPoint {
  /** Position in its track, from 1. */
  sequence_no: number
  /** Time of the fix, ms since the epoch (UTC). */
  device_time: number
  /** WGS-84 degrees. */
  lat: number
  lng: number
  /** "gps", or "gps_mock" for a fix of a mock location provider; the raw stream sets its own. */
  provider: string
  source: PointSource
  /** m/s */
  speed?: number
  /** Degrees. */
  bearing?: number
  /** Horizontal, in m. */
  accuracy?: number
}

export type PointSource = 'system_location' | 'system_gnss' | 'nmea_direct' | 'gps_connector_log'

/** A point as a source delivers it; the ingestion store numbers it. */
export type SourcePoint = Omit<NormalizedPoint, 'sequence_no'>

const POINT_NUMBERS = ['sequence_no', 'device_time', 'lat', 'lng']

/** For what is read from a file. */
export const isPoint = (value: unknown): value is NormalizedPoint =>
  isFields(value) && POINT_NUMBERS.every((name) => typeof value[name] === 'number')

const ID_CHARACTERS = '0123456789abcdefghijklmnopqrstuvwxyz'

/** Made on the phone before the server knows the track: track-20260314T081502Z-k3x9q2. */
export function createTrackId(at: number = now()): string {
  const time = new Date(at).toISOString().replace(/[-:]|\.\d+/g, '')
  const random = Array.from({ length: 6 }, () => ID_CHARACTERS[Math.floor(Math.random() * 36)])
  return `track-${time}-${random.join('')}`
}

/** Whether a change of user, event or stage needs a new track. Setting one where none was set never does. */
export function shouldResetTrackForContext(change: {
  currentUserId: string | null
  currentEventId: string | null
  currentStageId: string | null
  nextUserId: string | null
  nextEventId: string | null
  nextStageId: string | null
  hasTrackData: boolean
}): boolean {
  const left = (current: string | null, next: string | null) => Boolean(current) && current !== next
  return (
    left(change.currentUserId, change.nextUserId) ||
    (change.hasTrackData && left(change.currentEventId, change.nextEventId)) ||
    left(change.currentStageId, change.nextStageId)
  )
}

/** The first `size` points and the rest; all of them for a size of 0 or less. */
export const takeBatch = (points: readonly NormalizedPoint[], size: number) =>
  size > 0
    ? { batch: points.slice(0, size), remainder: points.slice(size) }
    : { batch: points.slice(), remainder: [] as NormalizedPoint[] }

/** The points of both lists, by number; where both have one, `first` holds. */
export function mergePoints(first: NormalizedPoint[], second: NormalizedPoint[]): NormalizedPoint[] {
  const follows = (first.at(-1)?.sequence_no ?? 0) < (second[0]?.sequence_no ?? 0)
  if (follows) return [...first, ...second]
  const byNumber = new Map([...second, ...first].map((point) => [point.sequence_no, point]))
  return [...byNumber.values()].sort((a, b) => a.sequence_no - b.sequence_no)
}

/** The time between successive points. */
export const EMPTY_INTERVAL_SUMMARY = {
  sampleCount: 0,
  averageMs: null as number | null,
  medianMs: null as number | null,
  maxGapMs: null as number | null,
  over200msCount: 0,
}

export type IntervalSummary = typeof EMPTY_INTERVAL_SUMMARY

export function calculateIntervalSummary(points: readonly Pick<NormalizedPoint, 'device_time'>[]): IntervalSummary {
  const gaps = points
    .slice(1)
    .map((point, index) => point.device_time - (points[index]?.device_time ?? Number.NaN))
    .filter((gap) => Number.isFinite(gap) && gap >= 0)
    .sort((a, b) => a - b)
  if (gaps.length === 0) return EMPTY_INTERVAL_SUMMARY

  const at = (index: number) => gaps[index] ?? 0
  const middle = gaps.length >> 1
  return {
    sampleCount: gaps.length,
    averageMs: Math.round(gaps.reduce((sum, gap) => sum + gap, 0) / gaps.length),
    medianMs: gaps.length % 2 === 1 ? at(middle) : (at(middle - 1) + at(middle)) / 2,
    maxGapMs: at(gaps.length - 1),
    over200msCount: gaps.filter((gap) => gap > 200).length,
  }
}

/** No receiver is faster. */
const MS_PER_POINT = 10
const DAY_MS = 24 * 3600 * 1000
const NUMBERS_EACH_BOOT = 10_000_000
/** Then they begin anew, so that the numbers stay within 31 bits. */
const BOOTS_TOLD_APART = 100
/** Where nobody counts how often the phone was switched on. */
const LEAST_GAP = 1000

/**
 * Where the numbers of a track go on when the server may have points that came after `next` was written down. A full disk
 * or a second dead battery in a row can take any number of them, and the clock may have been set in between. So the number
 * tells for how long the phone is on, and how often it was switched on: no point before had one as high.
 */
export function numberAfterGap(next: number): number {
  const boots = (bootCount() ?? 0) % BOOTS_TOLD_APART
  const reached = boots * NUMBERS_EACH_BOOT + Math.ceil((monotonicNow() % DAY_MS) / MS_PER_POINT)
  return Math.max(next + LEAST_GAP, reached)
}
