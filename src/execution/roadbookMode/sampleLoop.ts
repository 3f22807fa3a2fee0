import { ageOfLastPoint } from '@/capture/track/pointIntake'
import type { NormalizedPoint } from '@/capture/trackPoint'
import type { RoadbookDocument, RoadbookItem } from '@/events/roadbook/roadbookDocument'
import { now } from '@/platform/clock'
import { monotonicNow } from '@/platform/monotonicClock'
import { numberOrNull } from '@/server/readers'
import { currentAccessToken } from '@/session/signedInUser'
import { finishZoneFeedback, waypointPassedFeedback } from '@/ui/cues'
import { useExecutionStore } from '../executionStore'
import { distanceMeters } from '../geodesy'
import { CLOCK_JUMP_BACK_MS, totalDistanceM } from '../odometer'
import { detectFinishZone, endsTheStage, isFinishReached, isRoadbookEnd, nextStillSince } from '../roadbook/finish'
import { oncePerRoadbook } from '../roadbook/oncePerRoadbook'
import {
  advanceWaypointValidation,
  buildWaypointGeometry,
  INITIAL_WAYPOINT_VALIDATION,
  type WaypointPass,
} from '../roadbook/waypointMatcher'
import { type PlacedWaypoint, waypointsBefore } from '../roadbook/waypointPlaces'
import { getWaypointCode, validationRadius } from '../roadbook/waypoints'
import { placesOf } from '../stageOdometer'
import { courseWaypoints } from './course'
import { PlaceFinder } from './placeFinder'

const SAMPLE_INTERVAL_MS = 250
/** The speed shown is the mean of so many fixes. */
const SPEEDS_KEPT = 3
const PAUSED_AFTER_MS = 10_000
const FINISH_ZONE_ACCURACY_M = 50
/** After a longer silence a waypoint was passed when the last fix before it came, not the first one after. */
const CUT_OFF_AFTER_MS = 5000

/** Why waypoints can't be validated, or the distance can't begin, just now. */
export type ValidationPause = 'accuracy' | 'start' | 'stale'

/** What the instruments show of the last fix. */
export interface Readings {
  point: NormalizedPoint | null
  speedKph: number | null
  pause: ValidationPause | null
  /** The number of the box that the total counts from, while nobody knows how far the car is since. */
  countsFromBox: number | null
}

export const NO_READINGS: Readings = { point: null, speedKph: null, pause: null, countsFromBox: null }

const geometryOf = oncePerRoadbook(buildWaypointGeometry)

/** A driver who starts without a signal stood in the start queue so long ago. */
const IN_QUEUE_MS = 60_000

/**
 * Whether an old fix lies before all that was counted: at the camp where the phone was put away before the start, or,
 * after a power cut, where the car was long before its last metres. The way from there would be counted as well.
 */
function isBeforeCounted(time: number, ageMs: number): boolean {
  const { lastSample } = useExecutionStore.getState().odometer
  return lastSample ? time < lastSample.deviceTime - CLOCK_JUMP_BACK_MS : ageMs >= IN_QUEUE_MS
}

/**
 * Turns fixes into distance, validated waypoints and the finish. It lives as long as roadbook mode is open; nothing else
 * moves a stage on.
 */
export class SampleLoop {
  private readings = NO_READINGS
  private seen: { sequenceNo: number; at: number } | null = null
  private processedAt = 0
  private speeds: number[] = []
  private stillSince: number | null = null
  private matcher = INITIAL_WAYPOINT_VALIDATION
  private lastPassAt: number | null = null
  private rejectedSince: number | null = null
  /** The last fix at the waypoint that is collecting hits. */
  private inside: { point: NormalizedPoint; time: number } | null = null
  private places = new PlaceFinder()
  private versionId: string | null = null

  constructor(private readonly show: (readings: Readings) => void) {}

  take(point: NormalizedPoint | null, roadbook: RoadbookDocument | null): void {
    if (!point || !roadbook) return
    const time = point.device_time || now()
    if (point.sequence_no !== this.seen?.sequenceNo) {
      // The first one may come from before a kill.
      const ageMs = this.seen ? 0 : (ageOfLastPoint() ?? 0)
      this.seen = { sequenceNo: point.sequence_no, at: monotonicNow() - ageMs }
      if (ageMs >= PAUSED_AFTER_MS && isBeforeCounted(time, ageMs)) return
    }
    if (roadbook.currentVersion.id !== this.versionId) {
      this.versionId = roadbook.currentVersion.id
      this.restartMatcher()
    }
    // A fix from the future must not hold up those that follow it.
    if (time < this.processedAt - CLOCK_JUMP_BACK_MS) {
      this.processedAt = 0
      this.stillSince = null
      this.restartMatcher()
    }
    if (time - this.processedAt < SAMPLE_INTERVAL_MS) return
    this.processedAt = time
    this.process(point, time, roadbook.items)
  }

  /** To be asked every few seconds. */
  checkSilence(): void {
    if (this.seen && monotonicNow() - this.seen.at >= PAUSED_AFTER_MS) this.update({ pause: 'stale' })
  }

  private restartMatcher(): void {
    this.matcher = INITIAL_WAYPOINT_VALIDATION
    this.lastPassAt = null
    this.rejectedSince = null
  }

  private update(changes: Partial<Readings>): void {
    const isNew = Object.entries(changes).some(([name, value]) => this.readings[name as keyof Readings] !== value)
    if (!isNew) return
    this.readings = { ...this.readings, ...changes }
    this.show(this.readings)
  }

  private process(point: NormalizedPoint, time: number, items: RoadbookItem[]): void {
    const { lat, lng } = point
    const accuracyM = numberOrNull(point.accuracy)
    const speedMps = numberOrNull(point.speed)
    const speedKph = speedMps === null ? null : speedMps * 3.6
    const run = useExecutionStore.getState()
    run.advanceOdometer({ lat, lng, accuracyM, speedMps, deviceTime: time }, this.seen?.at)
    if (speedKph !== null) this.speeds = [...this.speeds, speedKph].slice(-SPEEDS_KEPT)
    this.stillSince = nextStillSince(this.stillSince, speedKph, time)
    const countsFromBox = this.findPlace(point, accuracyM, items)

    const { odometer, execution } = useExecutionStore.getState()
    const travelledM = totalDistanceM(odometer)
    const placesM = placesOf(odometer)
    const { state, passed, rejectedReason } = advanceWaypointValidation({
      items,
      geometry: geometryOf(items),
      passedItemIds: execution.passedItemIds,
      travelledM,
      placesM,
      state: this.matcher,
      sample: { lat, lng, accuracyM, deviceTime: time },
      lastPassDeviceTime: this.lastPassAt,
    })
    this.matcher = state
    const refusal = rejectedReason === 'accuracy' ? 'accuracy' : odometer.lastSample ? null : 'start'
    this.rejectedSince = refusal ? (this.rejectedSince ?? time) : null
    if (passed) this.recordPass(passed, point, items)
    else if (execution.status === 'running') this.lookForFinish(point, time, placesM, items)
    this.inside = state.candidateIndex === null ? null : { point, time }

    this.update({
      point,
      speedKph: this.speeds.length > 0 ? this.speeds.reduce((sum, speed) => sum + speed, 0) / this.speeds.length : null,
      pause: this.pauseAt(time, refusal),
      countsFromBox,
    })
  }

  private pauseAt(time: number, refusal: ValidationPause | null): ValidationPause | null {
    if (this.rejectedSince === null) return null
    return time - this.rejectedSince >= PAUSED_AFTER_MS ? refusal : this.readings.pause
  }

  /** Sets a total right that another phone's last waypoint gave. Gives the number of that box while it can't. */
  private findPlace(point: NormalizedPoint, accuracyM: number | null, items: RoadbookItem[]): number | null {
    const { odometer, calibrateTotal } = useExecutionStore.getState()
    const from = odometer.countsFromIndex
    if (from == null) return null
    const place = this.places.take(items, from, point, accuracyM)
    if (place !== null) calibrateTotal(place)
    return place === null && this.places.isAtALoss ? (items[from]?.seqNo ?? null) : null
  }

  /** Where and when the car was at the waypoint: a signal that was lost there came back somewhere else. */
  private fixAtWaypoint(passed: WaypointPass, { lat, lng }: NormalizedPoint, item: RoadbookItem) {
    const { inside } = this
    const isCutOff = passed.distanceM > (validationRadius(item) ?? 0)
    if (!isCutOff || !inside || passed.deviceTime - inside.time <= CUT_OFF_AFTER_MS) {
      return { passDeviceTime: passed.deviceTime, lat, lng, accuracyM: passed.accuracyM, distanceM: passed.distanceM }
    }
    const { point, time } = inside
    const distanceM = distanceMeters(point, item)
    return { passDeviceTime: time, lat: point.lat, lng: point.lng, accuracyM: numberOrNull(point.accuracy), distanceM }
  }

  private recordPass(passed: WaypointPass, point: NormalizedPoint, items: RoadbookItem[]): void {
    const item = items[passed.index] as RoadbookItem
    const run = useExecutionStore.getState()
    const { passedItemIds } = run.execution
    const accessToken = currentAccessToken()
    const roadbookItemId = Number(item.id ?? Number.NaN)
    this.lastPassAt = passed.deviceTime
    // The pass is queued first: a kill in between must not leave a waypoint that counts as done and was never sent.
    if (Number.isFinite(roadbookItemId)) {
      run.enqueuePass({
        roadbookItemId,
        seqNo: passed.seqNo,
        waypointType: getWaypointCode(item)?.toUpperCase() ?? null,
        ...this.fixAtWaypoint(passed, point, item),
        matchSource: 'mobile_waypoint_v1',
        clientCreatedAt: new Date(now()).toISOString(),
      })
    }
    run.markNodePassed(passed.itemId, passed.index)
    const distanceM = numberOrNull(item.distanceM)
    const isBeyond = passed.distanceM > (validationRadius(item) ?? 0)
    if (distanceM !== null) {
      const from = run.odometer.countsFromIndex ?? -1
      const isBetween = ({ index, key }: PlacedWaypoint) =>
        index > from && index < passed.index && !passedItemIds.includes(key)
      const isNext = !waypointsBefore(items, distanceM).some(isBetween)
      run.confirmPlace(distanceM + (isBeyond ? passed.distanceM : 0), isNext)
    }
    waypointPassedFeedback()
    if (accessToken) void run.flushNodePasses(accessToken)
    if (isFinishReached({ items, passedIndex: passed.index }) || isRoadbookEnd({ items, index: passed.index })) {
      run.dispatch({ type: 'finish_armed' })
    }
  }

  private lookForFinish(point: NormalizedPoint, time: number, placesM: number[], items: RoadbookItem[]): void {
    const { execution, odometer, dispatch } = useExecutionStore.getState()
    const { passedItemIds } = execution
    const last = courseWaypoints(items).at(-1)
    const isExact = (numberOrNull(point.accuracy) ?? 0) <= FINISH_ZONE_ACCURACY_M
    // With the waypoint before it still to come a car may only drive by; without speeds nobody knows whether it stands.
    const before = waypointsBefore(items, Number.POSITIVE_INFINITY).findLast(({ index }) => !endsTheStage(items, index))
    const mayArrive =
      this.speeds.length === 0 || this.stillSince !== null || !before || passedItemIds.includes(before.key)
    const reason = detectFinishZone({
      items,
      point: isExact && mayArrive ? point : null,
      travelledM: placesM[0] ?? totalDistanceM(odometer),
      lastWaypointPassed: last !== undefined && passedItemIds.includes(last.key),
      stillSince: this.stillSince,
      now: time,
    })
    if (!reason) return
    dispatch({ type: 'finish_armed' })
    finishZoneFeedback()
  }
}
