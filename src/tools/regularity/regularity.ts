// A regularity section: a distance driven at set averages. Deviations are actual minus ideal time, so that whoever is
// ahead has a negative one.

/** Half the width of the band that counts as on time. */
export const ON_TIME_MS = 2000
/** How soon a deviation should be made up. @public */
export const CATCH_UP_WINDOW_S = 20

export interface RegularitySegment {
  /** Where this average begins, from the start of the section. */
  fromM: number
  speedKmh: number
}

interface KilometreMark {
  km: number
  /** Since the start. */
  actualMs: number
}

interface SegmentCrossing {
  /** The segment that began. */
  index: number
  actualMs: number
}

export interface RegularityState {
  /** Ascending; the first begins at 0 once the section has started. */
  segments: RegularitySegment[]
  startedAt: number | null
  distanceM: number
  kmLog: KilometreMark[]
  crossings: SegmentCrossing[]
  /** `startedAt` was read off the phone's own clock, before that was corrected. */
  startsUncorrected?: true
  /** How far the car had come at the start since the position from which the distance is measured. */
  startAheadM?: number
  /** The app was started anew meanwhile. What the car drove until then isn't measured. */
  hasGap?: true
}

export const INITIAL_REGULARITY: RegularityState = {
  segments: [],
  startedAt: null,
  distanceM: 0,
  kmLog: [],
  crossings: [],
}

export function idealElapsedMs(segments: readonly RegularitySegment[], distanceM: number): number {
  let time = 0
  for (const [index, { fromM, speedKmh }] of segments.entries()) {
    if (fromM >= distanceM) break
    const toM = Math.min(distanceM, segments[index + 1]?.fromM ?? distanceM)
    if (speedKmh > 0) time += ((toM - fromM) / (speedKmh / 3.6)) * 1000
  }
  return time
}

export type RegularityStatus = 'early' | 'on_time' | 'late'

export const regularityStatus = (deviationMs: number): RegularityStatus =>
  deviationMs < -ON_TIME_MS ? 'early' : deviationMs > ON_TIME_MS ? 'late' : 'on_time'

/** The speed that makes up the deviation within the window; null when none does. */
export function catchUpSpeedKmh(targetKmh: number, deviationMs: number): number | null {
  const left = CATCH_UP_WINDOW_S - deviationMs / 1000
  return targetKmh > 0 && left > 0 ? (targetKmh * CATCH_UP_WINDOW_S) / left : null
}

export function crossedKilometres(fromM: number, toM: number): number[] {
  const first = Math.floor(fromM / 1000) + 1
  return Array.from({ length: Math.max(0, Math.floor(toM / 1000) - first + 1) }, (_, index) => first + index)
}

/** -1 without segments. */
export const currentSegmentIndex = (segments: readonly RegularitySegment[], distanceM: number): number =>
  segments.findLastIndex(({ fromM }) => fromM <= distanceM)

/** @public */
export const crossedSegments = (segments: readonly RegularitySegment[], fromM: number, toM: number): number[] =>
  segments.flatMap((segment, index) => (index > 0 && segment.fromM > fromM && segment.fromM <= toM ? [index] : []))

/** The place of a segment as it is stored: whole metres. */
export const segmentStart = (metres: number): number => Math.max(0, Math.round(metres))

/**
 * Adds a segment, or changes the one that begins there. The first `reached` ones are history, or in force, and stay:
 * one that was begun by hand may lie less than a metre before the new one.
 */
export function upsertSegment(
  segments: readonly RegularitySegment[],
  { fromM, speedKmh }: RegularitySegment,
  reached = 0,
): RegularitySegment[] {
  const start = segmentStart(fromM)
  const others = segments.filter((other, index) => index < reached || Math.abs(other.fromM - start) >= 1)
  const next = [...others, { fromM: start, speedKmh }].sort((a, b) => a.fromM - b.fromM)
  const [first] = next
  return first && first.fromM !== 0 ? [{ fromM: 0, speedKmh: first.speedKmh }, ...next] : next
}

/** Takes a segment out; the first one stays. */
export const removeSegment = (segments: readonly RegularitySegment[], index: number): RegularitySegment[] =>
  segments.filter((_, each) => index <= 0 || each !== index)

export interface SegmentResult extends RegularitySegment {
  index: number
  /** Null for the last one. */
  toM: number | null
  /** The deviation when the segment ended; null before. */
  deltaMs: number | null
}

export const segmentResults = (
  segments: readonly RegularitySegment[],
  crossings: readonly SegmentCrossing[],
): SegmentResult[] =>
  segments.map((segment, index) => {
    const next = segments[index + 1]
    const crossing = next && crossings.find((one) => one.index === index + 1)
    const deltaMs = crossing ? crossing.actualMs - idealElapsedMs(segments, next.fromM) : null
    return { index, ...segment, toM: next?.fromM ?? null, deltaMs }
  })

interface Start {
  speedKmh: number
  at: number
  /** Whether `at` is more than what the phone's own clock says. */
  isCorrected: boolean
  aheadM?: number
}

/** The section begins, with this average until the table says otherwise. */
export const startRegularity = (
  { segments }: RegularityState,
  { speedKmh, at, isCorrected, aheadM }: Start,
): RegularityState => ({
  ...INITIAL_REGULARITY,
  segments: upsertSegment(segments, { fromM: 0, speedKmh }),
  startedAt: at,
  ...(aheadM ? { startAheadM: aheadM } : {}),
  ...(isCorrected ? {} : { startsUncorrected: true }),
})

/** Ends the section. A table with several averages is kept for the next one. */
export const endRegularity = ({ segments }: RegularityState): RegularityState => ({
  ...INITIAL_REGULARITY,
  segments: segments.length > 1 ? segments : [],
})

/** Another average holds from here on. The segment that ends has its result at once. */
export function changeAverage(state: RegularityState, speedKmh: number, now: number): RegularityState {
  const { segments, distanceM, crossings, startedAt } = state
  if (startedAt === null) return state
  const index = currentSegmentIndex(segments, distanceM) + 1
  return {
    ...state,
    segments: [...segments.slice(0, index), { fromM: distanceM, speedKmh }, ...segments.slice(index)],
    crossings: [...crossings, { index, actualMs: now - startedAt }],
  }
}

/** Moves the section on by so many metres, at the time `now`. */
export function advanceRegularity(state: RegularityState, movedM: number, now: number): RegularityState {
  const { segments, startedAt, distanceM } = state
  if (startedAt === null || movedM === 0) return state
  const reachedM = distanceM + movedM
  const actualMs = now - startedAt
  const kilometres = crossedKilometres(distanceM, reachedM).map((km) => ({ km, actualMs }))
  const crossings = crossedSegments(segments, distanceM, reachedM).map((index) => ({ index, actualMs }))
  return {
    ...state,
    distanceM: reachedM,
    kmLog: kilometres.length > 0 ? [...state.kmLog, ...kilometres] : state.kmLog,
    crossings: crossings.length > 0 ? [...state.crossings, ...crossings] : state.crossings,
  }
}
