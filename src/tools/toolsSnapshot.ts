/*
 * Turns the state of the tools into a plain object for storage and reads such an object back. On
 * the way out the odometer loses its last sample and its undo; on the way in every field is
 * checked by itself, so that one bad value costs only itself or its list entry. The store writes
 * the result of toSnapshot as JSON and passes what it parses to parseSnapshot, which hands each
 * part to its own reader. The saves count travels along, as the store picks the later of two files
 * by it.
 */
import { INITIAL_ODOMETER } from '@/execution/odometer'
import type { Acceleration } from '@/platform/sensors/motionSensors'
import { type Fields, fieldsOf, numberOrNull, recordsOf } from '@/server/readers'
import { recordForms } from '@/server/storedRecords'
import { INITIAL_REGULARITY, type RegularityState } from './regularity/regularity'
import type { TimeControl } from './timeCards/timeCards'
import { DEFAULT_TRIP_LAYOUTS, normalizeTripLayouts, type TripLayouts } from './tripmaster/tripLayouts'
import { INITIAL_TRIPMASTER, MAX_FACTOR, MIN_FACTOR, type TripmasterState } from './tripmaster/tripmaster'

/** What the tools keep over restarts of the app. The stopwatch keeps nothing. */
export interface KeptTools {
  trip: TripmasterState
  tripLayouts: TripLayouts
  regularity: RegularityState
  controls: TimeControl[]
  /** Degrees. */
  capTargetDeg: number | null
  /** What the phone felt when the car stood level. */
  inclineZero: Acceleration | null
  seaLevelHpa: number | null
  /** The tools panel was opened at least once. */
  panelSeen: boolean
}

const forms = recordForms(1, [], 'v')

export type ToolsSnapshot = {
  v: number
  /** Of two snapshots the one with more saves is the later one. */
  saves: number
} & KeptTools

/**
 * The state of a first start, and what the store falls back on when its file gives nothing. Its
 * saves are 0, so a just-set snapshot with a count of 1 wins over it.
 */
export const EMPTY_SNAPSHOT: ToolsSnapshot = {
  v: forms.latest,
  saves: 0,
  trip: INITIAL_TRIPMASTER,
  tripLayouts: DEFAULT_TRIP_LAYOUTS,
  regularity: INITIAL_REGULARITY,
  controls: [],
  capTargetDeg: null,
  inclineZero: null,
  seaLevelHpa: null,
  panelSeen: false,
}

/** After a restart no distance is measured from a place before it, and no reset is taken back. */
export const toSnapshot = (tools: KeptTools, saves: number): ToolsSnapshot => ({
  v: forms.latest,
  saves,
  trip: { ...tools.trip, odometer: { ...tools.trip.odometer, lastSample: null, undo: null } },
  tripLayouts: tools.tripLayouts,
  regularity: tools.regularity,
  controls: tools.controls,
  capTargetDeg: tools.capTargetDeg,
  inclineZero: tools.inclineZero,
  seaLevelHpa: tools.seaLevelHpa,
  panelSeen: tools.panelSeen,
})

/**
 * A stored zero is kept: only what numberOrNull turns into null gets the fallback.
 */
const numberOr = (value: unknown, fallback: number) => numberOrNull(value) ?? fallback

/**
 * Gives an object to spread, so that the key is absent, not false, unless exactly true was stored.
 */
const uncorrected = ({ startsUncorrected }: Fields) =>
  startsUncorrected === true ? { startsUncorrected: true as const } : {}

/**
 * Limits hold for each value by itself: a factor outside MIN_FACTOR to MAX_FACTOR becomes 1 and is
 * not moved to the nearer limit, while a negative drivenM or pausedMs becomes 0.
 */
function readTrip(stored: Fields): TripmasterState {
  // The odometer comes first, as drivenM falls back on its raw distance: 70 raw metres without a
  // stored drivenM give 70. Only three distances are read; the rest is the initial odometer's.
  const { rawTraveledM, totalOffsetM, partialAnchorM } = fieldsOf(stored.odometer)
  const odometer = {
    ...INITIAL_ODOMETER,
    rawTraveledM: numberOr(rawTraveledM, 0),
    totalOffsetM: numberOr(totalOffsetM, 0),
    partialAnchorM: numberOr(partialAnchorM, 0),
  }
  // A pause time counts only together with the pause: a stored pausedAt of 5 without paused gives
  // null.
  const paused = stored.paused === true
  const factor = numberOr(stored.factor, 1)
  return {
    odometer,
    paused,
    direction: stored.direction === -1 ? -1 : 1,
    factor: factor >= MIN_FACTOR && factor <= MAX_FACTOR ? factor : 1,
    startedAt: numberOrNull(stored.startedAt),
    drivenM: Math.max(0, numberOr(stored.drivenM, odometer.rawTraveledM)),
    pausedMs: Math.max(0, numberOr(stored.pausedMs, 0)),
    pausedAt: paused ? numberOrNull(stored.pausedAt) : null,
    ...uncorrected(stored),
  }
}

/** The entries of a list that have a number under each of the names, with nothing else in them. */
function numbersOf<Name extends string>(stored: unknown, names: readonly Name[]): Record<Name, number>[] {
  // An entry is kept whole or not at all: { fromM: 5 } without speedKmh is dropped. The cast holds
  // because every name was checked just before.
  return recordsOf(stored).flatMap((entry) =>
    names.every((name) => numberOrNull(entry[name]) !== null)
      ? [Object.fromEntries(names.map((name) => [name, entry[name]])) as Record<Name, number>]
      : [],
  )
}

/**
 * Zero is a number here and is kept; only a missing or unreadable value leaves the key out.
 */
function startAhead(stored: Fields) {
  const startAheadM = numberOrNull(stored.startAheadM)
  return startAheadM === null ? {} : { startAheadM }
}

/**
 * A section that had started gets hasGap whatever was stored, since the way driven while the app
 * was not running is not in its distance. One that had not started has no such gap.
 */
const readRegularity = (stored: Fields): RegularityState => ({
  segments: numbersOf(stored.segments, ['fromM', 'speedKmh']),
  startedAt: numberOrNull(stored.startedAt),
  distanceM: numberOr(stored.distanceM, 0),
  kmLog: numbersOf(stored.kmLog, ['km', 'actualMs']),
  crossings: numbersOf(stored.crossings, ['index', 'actualMs']),
  ...uncorrected(stored),
  ...startAhead(stored),
  ...(numberOrNull(stored.startedAt) === null ? {} : { hasGap: true as const }),
})

/**
 * A control needs its id and name to be kept; each of its times may be null.
 */
const readControls = (stored: unknown): TimeControl[] =>
  recordsOf(stored).flatMap(({ id, name, targetAt, driveMs, actualAt, stampedUncorrected }) =>
    typeof id === 'string' && typeof name === 'string'
      ? [
          {
            id,
            name,
            targetAt: numberOrNull(targetAt),
            driveMs: numberOrNull(driveMs),
            actualAt: numberOrNull(actualAt),
            ...(stampedUncorrected === true ? { stampedUncorrected } : {}),
          },
        ]
      : [],
  )

/** Null for what a version to come has written, or is no snapshot at all. */
export function parseSnapshot(value: unknown): ToolsSnapshot | null {
  // The version is judged before any field, so the readers below see only a form that they know.
  const stored = forms.read(value)
  if (!stored) return null
  // The level reading goes through the list reader as a list of one: it needs x, y and z together,
  // or it becomes null.
  return {
    v: forms.latest,
    saves: numberOr(stored.saves, 0),
    trip: readTrip(fieldsOf(stored.trip)),
    tripLayouts: normalizeTripLayouts(stored.tripLayouts),
    regularity: readRegularity(fieldsOf(stored.regularity)),
    controls: readControls(stored.controls),
    capTargetDeg: numberOrNull(stored.capTargetDeg),
    inclineZero: numbersOf([stored.inclineZero], ['x', 'y', 'z'])[0] ?? null,
    seaLevelHpa: numberOrNull(stored.seaLevelHpa),
    panelSeen: stored.panelSeen === true,
  }
}
