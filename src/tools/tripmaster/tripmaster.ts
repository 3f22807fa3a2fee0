import { accumulateSample, INITIAL_ODOMETER, type OdometerSample } from '@/execution/odometer'
import { keepSetReadings, type SettableOdometer } from '@/execution/setReadings'

// The tripmaster's rules. Times are corrected ones; a sample keeps the time of its fix, for the odometer alone.

export const MIN_FACTOR = 0.8
export const MAX_FACTOR = 1.2
/** 16.26 ÷ 13.55 is a hair above 1.2 for a computer. */
const ROUNDING = 1e-9
/** An average over a shorter time says nothing. */
const AVERAGE_FROM_MS = 10_000

export interface TripmasterState {
  /** The running distance holds calibrated steps, taken off while counting down. */
  odometer: SettableOdometer
  paused: boolean
  direction: 1 | -1
  factor: number
  /** When the first sample after the last restart came. */
  startedAt: number | null
  /** Driven while not paused, whatever the direction. */
  drivenM: number
  /** How long all finished pauses since the start have lasted. */
  pausedMs: number
  pausedAt: number | null
  /** `startedAt` was read off the phone's own clock, before that was corrected. */
  startsUncorrected?: true
}

export const INITIAL_TRIPMASTER: TripmasterState = {
  odometer: INITIAL_ODOMETER,
  paused: false,
  direction: 1,
  factor: 1,
  startedAt: null,
  drivenM: 0,
  pausedMs: 0,
  pausedAt: null,
}

/** `movedM` is the calibrated step, before pause and direction. */
export function stepTrip(
  trip: TripmasterState,
  sample: OdometerSample,
  now: number,
): { trip: TripmasterState; movedM: number } {
  const before = trip.odometer.rawTraveledM
  const odometer = accumulateSample(trip.odometer, sample)
  const movedM = (odometer.rawTraveledM - before) * trip.factor
  const counted = trip.paused ? 0 : movedM
  const next = { ...odometer, rawTraveledM: before + counted * trip.direction }
  return {
    movedM,
    trip: {
      ...trip,
      odometer: keepSetReadings(trip.odometer, next, sample.deviceTime),
      startedAt: trip.startedAt ?? now,
      drivenM: trip.drivenM + counted,
    },
  }
}

export const applyTripSample = (trip: TripmasterState, sample: OdometerSample, now: number): TripmasterState =>
  stepTrip(trip, sample, now).trip

/** How long the present pause has lasted; what lay before the start doesn't count. */
function currentPauseMs({ paused, pausedAt, startedAt }: TripmasterState, now: number): number {
  return paused ? Math.max(0, now - Math.max(pausedAt ?? now, startedAt ?? now)) : 0
}

export function togglePause(trip: TripmasterState, at: number): TripmasterState {
  if (!trip.paused) return { ...trip, paused: true, pausedAt: at }
  return { ...trip, paused: false, pausedAt: null, pausedMs: trip.pausedMs + currentPauseMs(trip, at) }
}

/** Distances and times from zero; calibration, pause and direction stay. */
export const restartTrip = ({ paused, pausedAt, direction, factor }: TripmasterState): TripmasterState => ({
  ...INITIAL_TRIPMASTER,
  paused,
  pausedAt: paused ? pausedAt : null,
  direction,
  factor,
})

/** Null when the two distances can't belong together. `measuredM` was counted with the current factor. */
export function calibrationFactor(current: number, measuredM: number, actualM: number): number | null {
  if (!(measuredM > 0 && actualM > 0)) return null
  const factor = (current * actualM) / measuredM
  if (factor < MIN_FACTOR - ROUNDING || factor > MAX_FACTOR + ROUNDING) return null
  return Math.round((factor + ROUNDING) * 1000) / 1000
}

export const movingMs = (trip: TripmasterState, now: number): number =>
  trip.startedAt === null ? 0 : Math.max(0, now - trip.startedAt - trip.pausedMs - currentPauseMs(trip, now))

export function averageSpeedKmh(trip: TripmasterState, now: number): number | null {
  const time = movingMs(trip, now)
  return time < AVERAGE_FROM_MS ? null : trip.drivenM / 1000 / (time / 3_600_000)
}

/** Phones without a speed say -1 or nothing. */
export const speedKmh = (speedMps: unknown): number | null =>
  typeof speedMps === 'number' && Number.isFinite(speedMps) && speedMps >= 0 ? speedMps * 3.6 : null
