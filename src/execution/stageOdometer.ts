import {
  accumulateSample,
  canUndo,
  DEFAULT_ODOMETER_CONFIG,
  type Odometer,
  type OdometerSample,
  resetTotal,
  undoReset,
} from './odometer'
import { keepSetReadings, type SettableOdometer } from './setReadings'

// The odometer of a stage. It also counts with the coarse fixes of woods and canyons, goes on from what was set while no
// fix came, and knows where the last waypoint has put the car.

export interface StageOdometer extends SettableOdometer {
  /** The raw distance less the place in the roadbook: one while the waypoints agree, two while they don't. */
  wayOffsetsM?: number[]
  /** The total was taken from this box, which another phone had passed last. How far the car is since, nobody knows. */
  countsFromIndex?: number | null
  /** What was known of the place before the total was set, for who takes that back. */
  placeBefore?: Pick<StageOdometer, 'wayOffsetsM' | 'countsFromIndex'>
}

const COARSE_LIMIT_M = 50
/** A car that stands seems to move by so many times the accuracy. */
const DRIFT_FACTOR = 2
/** Two waypoints that put the car so near to one place mean the same. */
const AGREEING_M = 500

/** The first fix has to be exact; after it a coarse one is better than a line that cuts the corners. */
export function configFor({ lastSample }: Odometer, { accuracyM }: OdometerSample) {
  if (!lastSample) return DEFAULT_ODOMETER_CONFIG
  const stationaryDriftM = Math.max(DEFAULT_ODOMETER_CONFIG.stationaryDriftM, DRIFT_FACTOR * (accuracyM ?? 0))
  return { ...DEFAULT_ODOMETER_CONFIG, accuracyLimitM: COARSE_LIMIT_M, stationaryDriftM }
}

export const advanceStage = (odometer: StageOdometer, sample: OdometerSample): StageOdometer =>
  keepSetReadings(odometer, accumulateSample(odometer, sample, configFor(odometer, sample)), sample.deviceTime)

/** The crew, or its place, says how far the car is. */
export const calibrateStage = (odometer: StageOdometer, distanceM: number): StageOdometer => ({
  ...odometer,
  ...resetTotal(odometer, distanceM),
  wayOffsetsM: [],
  countsFromIndex: null,
  placeBefore: { wayOffsetsM: odometer.wayOffsetsM, countsFromIndex: odometer.countsFromIndex },
})

/** Whether a total that was set can be taken back. Once the partial was cleared after it, only that can be. */
export const canUndoCalibration = (odometer: StageOdometer): boolean =>
  odometer.undo?.action === 'total' && canUndo(odometer)

export function undoStageReset(odometer: StageOdometer): StageOdometer {
  const next = undoReset(odometer)
  if (next === odometer || !odometer.undo) return next
  const { action } = odometer.undo
  const place = action === 'total' ? odometer.placeBefore : {}
  return { ...next, ...place, setAt: { ...odometer.setAt, [action]: undefined } }
}

/** What the car's place may be off by; none while the total is another phone's, and no waypoint has come since. */
const offsetsOf = ({ wayOffsetsM = [], totalOffsetM, countsFromIndex }: StageOdometer) =>
  wayOffsetsM.length > 0 || countsFromIndex != null ? wayOffsetsM : [totalOffsetM]

/** How far along the roadbook the car may be, the likeliest first; none while nobody knows. */
export const placesOf = (odometer: StageOdometer): number[] =>
  offsetsOf(odometer).map((offsetM) => odometer.rawTraveledM - offsetM)

/**
 * A waypoint has told how far along the roadbook the car is. One that was missed and found at a later passage tells
 * wrong, so a place that is new stands beside the old one until the next waypoint agrees with either. A total that
 * another phone's last waypoint gave is set right with it, at once where no waypoint lies between the two.
 */
export function placedAt(odometer: StageOdometer, placeM: number, isNextWaypoint: boolean): StageOdometer {
  const offsetM = odometer.rawTraveledM - placeM
  const known = offsetsOf(odometer)
  const isConfirmed = known.some((other) => Math.abs(other - offsetM) <= AGREEING_M)
  const [likeliest] = known
  const isSure = isConfirmed || isNextWaypoint
  return {
    ...odometer,
    wayOffsetsM: isConfirmed || likeliest === undefined ? [offsetM] : [likeliest, offsetM],
    ...(odometer.countsFromIndex != null && isSure && { totalOffsetM: offsetM, countsFromIndex: null }),
  }
}
