import { now as currentTime } from '@/platform/clock'
import { distanceMeters } from './geodesy'

// Distance from GPS samples. Each change makes a new record; what changes nothing gives the same one back.

interface OdometerReset {
  totalOffsetM: number
  partialAnchorM: number
  expiresAt: number
  action: 'total' | 'partial'
}

export const INITIAL_ODOMETER = {
  rawTraveledM: 0,
  /** Taken off the raw distance for the total; negative after a correction upward. */
  totalOffsetM: 0,
  /** The raw distance at which the partial was set to zero. */
  partialAnchorM: 0,
  /** The last sample that counted. */
  lastSample: null as { lat: number; lng: number; deviceTime: number } | null,
  /** The readings before the last reset. */
  undo: null as OdometerReset | null,
}

export type Odometer = typeof INITIAL_ODOMETER

export interface OdometerSample {
  lat: number
  lng: number
  accuracyM: number | null
  speedMps: number | null
  deviceTime: number
}

export const DEFAULT_ODOMETER_CONFIG = {
  accuracyLimitM: 30,
  noiseFloorM: 3,
  stationarySpeedMps: 0.5,
  stationaryDriftM: 10,
  maxSpeedMps: 90,
  undoWindowMs: 5000,
}

type OdometerConfig = typeof DEFAULT_ODOMETER_CONFIG

/** Samples arrive a little out of order at most. A time further back than this comes from a clock that was wrong. */
export const CLOCK_JUMP_BACK_MS = 10_000

export const isAccurate = ({ accuracyM }: OdometerSample, { accuracyLimitM }: OdometerConfig) =>
  accuracyM === null || accuracyM <= accuracyLimitM

/** @public */
export function shouldAccumulate(
  previous: NonNullable<Odometer['lastSample']>,
  sample: OdometerSample,
  config: OdometerConfig = DEFAULT_ODOMETER_CONFIG,
): boolean {
  const stepMs = sample.deviceTime - previous.deviceTime
  if (!isAccurate(sample, config) || !(stepMs > 0)) return false
  const distance = distanceMeters(previous, sample)
  const isNoise = distance < config.noiseFloorM || distance / (stepMs / 1000) > config.maxSpeedMps
  const stands = sample.speedMps !== null && sample.speedMps < config.stationarySpeedMps
  return !isNoise && !(stands && distance < config.stationaryDriftM)
}

export function accumulateSample(
  odometer: Odometer,
  sample: OdometerSample,
  config: OdometerConfig = DEFAULT_ODOMETER_CONFIG,
): Odometer {
  const { lastSample: last } = odometer
  const { lat, lng, deviceTime } = sample
  const here = { lat, lng, deviceTime }
  // After a time from the future no step would count until that time has come.
  if (!last || deviceTime < last.deviceTime - CLOCK_JUMP_BACK_MS) {
    return isAccurate(sample, config) ? { ...odometer, lastSample: here } : odometer
  }
  if (!shouldAccumulate(last, sample, config)) return odometer
  return { ...odometer, rawTraveledM: odometer.rawTraveledM + distanceMeters(last, sample), lastSample: here }
}

export const totalDistanceM = (odometer: Odometer): number => odometer.rawTraveledM - odometer.totalOffsetM

export const partialDistanceM = (odometer: Odometer): number => odometer.rawTraveledM - odometer.partialAnchorM

const beforeReset = (
  { totalOffsetM, partialAnchorM }: Odometer,
  action: OdometerReset['action'],
  expiresAt: number,
): OdometerReset => ({ totalOffsetM, partialAnchorM, expiresAt, action })

/** The total reads `distanceM` from now on. */
export const resetTotal = (
  odometer: Odometer,
  distanceM: number,
  now: number = currentTime(),
  config: OdometerConfig = DEFAULT_ODOMETER_CONFIG,
): Odometer => ({
  ...odometer,
  totalOffsetM: odometer.rawTraveledM - distanceM,
  undo: beforeReset(odometer, 'total', now + config.undoWindowMs),
})

export const resetPartial = (
  odometer: Odometer,
  now: number = currentTime(),
  config: OdometerConfig = DEFAULT_ODOMETER_CONFIG,
): Odometer => ({
  ...odometer,
  partialAnchorM: odometer.rawTraveledM,
  undo: beforeReset(odometer, 'partial', now + config.undoWindowMs),
})

export const canUndo = ({ undo }: Odometer, now: number = currentTime()): boolean =>
  undo !== null && now <= undo.expiresAt

export function undoReset(odometer: Odometer, now: number = currentTime()): Odometer {
  const { undo } = odometer
  if (!undo || !canUndo(odometer, now)) return odometer
  return { ...odometer, totalOffsetM: undo.totalOffsetM, partialAnchorM: undo.partialAnchorM, undo: null }
}

/** Kilometres with two decimals. */
export const formatOdometer = (metres: number): string =>
  Number.isFinite(metres) ? (metres / 1000).toFixed(2).replace('-0.00', '0.00') : '0.00'
