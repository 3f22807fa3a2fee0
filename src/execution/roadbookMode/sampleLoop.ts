import type { NormalizedPoint } from '@/capture/trackPoint'
import type { RoadbookDocument, RoadbookItem } from '@/events/roadbook/roadbookDocument'
import { now } from '@/platform/clock'
import { numberOrNull } from '@/server/readers'
import { currentAccessToken } from '@/session/signedInUser'
import { finishZoneFeedback, waypointPassedFeedback } from '@/ui/cues'
import { useExecutionStore } from '../executionStore'
import { CLOCK_JUMP_BACK_MS, totalDistanceM } from '../odometer'
import { detectFinishZone, isFinishReached, isRoadbookEnd, nextStillSince } from '../roadbook/finish'
import { oncePerRoadbook } from '../roadbook/oncePerRoadbook'
import {
  advanceWaypointValidation,
  buildWaypointGeometry,
  INITIAL_WAYPOINT_VALIDATION,
  type WaypointPass,
} from '../roadbook/waypointMatcher'
import { getWaypointCode } from '../roadbook/waypoints'
import { courseWaypoints } from './course'

const SAMPLE_INTERVAL_MS = 250
/** The speed shown is the mean of so many fixes. */
const SPEEDS_KEPT = 3
const PAUSED_AFTER_MS = 10_000
const FINISH_ZONE_ACCURACY_M = 50

/** Why waypoints can't be validated just now. */
export type ValidationPause = 'accuracy' | 'stale'

/** What the instruments show of the last fix. */
export interface Readings {
  point: NormalizedPoint | null
  speedKph: number | null
  pause: ValidationPause | null
}

export const NO_READINGS: Readings = { point: null, speedKph: null, pause: null }

const geometryOf = oncePerRoadbook(buildWaypointGeometry)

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
  private versionId: string | null = null

  constructor(private readonly show: (readings: Readings) => void) {}

  take(point: NormalizedPoint | null, roadbook: RoadbookDocument | null): void {
    if (!point || !roadbook) return
    if (point.sequence_no !== this.seen?.sequenceNo) this.seen = { sequenceNo: point.sequence_no, at: now() }
    if (roadbook.currentVersion.id !== this.versionId) {
      this.versionId = roadbook.currentVersion.id
      this.restartMatcher()
    }
    const time = point.device_time || now()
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
    if (this.seen && now() - this.seen.at >= PAUSED_AFTER_MS) this.update({ pause: 'stale' })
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
    run.advanceOdometer({ lat, lng, accuracyM, speedMps, deviceTime: time })
    if (speedKph !== null) this.speeds = [...this.speeds, speedKph].slice(-SPEEDS_KEPT)
    this.stillSince = nextStillSince(this.stillSince, speedKph, time)

    const { odometer, execution } = useExecutionStore.getState()
    const travelledM = totalDistanceM(odometer)
    const { state, passed, rejectedReason } = advanceWaypointValidation({
      items,
      geometry: geometryOf(items),
      passedItemIds: execution.passedItemIds,
      travelledM,
      state: this.matcher,
      sample: { lat, lng, accuracyM, deviceTime: time },
      lastPassDeviceTime: this.lastPassAt,
    })
    this.matcher = state
    this.rejectedSince = rejectedReason === 'accuracy' ? (this.rejectedSince ?? time) : null
    if (passed) this.recordPass(passed, point, items)
    else if (execution.status === 'running') this.lookForFinish(point, time, travelledM, items)

    this.update({
      point,
      speedKph: this.speeds.length > 0 ? this.speeds.reduce((sum, speed) => sum + speed, 0) / this.speeds.length : null,
      pause: this.pauseAt(time),
    })
  }

  private pauseAt(time: number): ValidationPause | null {
    if (this.rejectedSince === null) return null
    return time - this.rejectedSince >= PAUSED_AFTER_MS ? 'accuracy' : this.readings.pause
  }

  private recordPass(passed: WaypointPass, { lat, lng }: NormalizedPoint, items: RoadbookItem[]): void {
    const item = items[passed.index] as RoadbookItem
    const run = useExecutionStore.getState()
    const accessToken = currentAccessToken()
    const roadbookItemId = Number(item.id ?? Number.NaN)
    this.lastPassAt = passed.deviceTime
    // Queued first: a kill in between must not leave a waypoint that counts as done and was never sent.
    if (Number.isFinite(roadbookItemId)) {
      run.enqueuePass({
        roadbookItemId,
        seqNo: passed.seqNo,
        waypointType: getWaypointCode(item)?.toUpperCase() ?? null,
        passDeviceTime: passed.deviceTime,
        lat,
        lng,
        accuracyM: passed.accuracyM,
        distanceM: passed.distanceM,
        matchSource: 'mobile_waypoint_v1',
        clientCreatedAt: new Date(now()).toISOString(),
      })
    }
    run.markNodePassed(passed.itemId, passed.index)
    waypointPassedFeedback()
    if (accessToken) void run.flushNodePasses(accessToken)
    if (isFinishReached({ items, passedIndex: passed.index }) || isRoadbookEnd({ items, index: passed.index })) {
      run.dispatch({ type: 'finish_armed' })
    }
  }

  private lookForFinish(point: NormalizedPoint, time: number, travelledM: number, items: RoadbookItem[]): void {
    const { execution, dispatch } = useExecutionStore.getState()
    const last = courseWaypoints(items).at(-1)
    const isExact = (numberOrNull(point.accuracy) ?? 0) <= FINISH_ZONE_ACCURACY_M
    const reason = detectFinishZone({
      items,
      point: isExact ? point : null,
      travelledM,
      lastWaypointPassed: last !== undefined && execution.passedItemIds.includes(last.key),
      stillSince: this.stillSince,
      now: time,
    })
    if (!reason) return
    dispatch({ type: 'finish_armed' })
    finishZoneFeedback()
  }
}
