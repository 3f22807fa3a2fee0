import { nowFor } from '@/platform/clock'
import { monotonicNow } from '@/platform/monotonicClock'
import { appConfig } from '@/server/appConfig'
import { recordDeviceEvent } from '../deviceEvents'
import type { ConnectionHint } from '../sources/gpsSource'
import { calculateIntervalSummary, type NormalizedPoint, type PointSource, type SourcePoint } from '../trackPoint'
import { captureState } from './captureState'
import { GPS_LOST_AFTER_MS, GPS_WATCHDOG_OK } from './gpsWatchdog'
import { ingestionRuntime as runtime } from './ingestionRuntime'
import { drainFullBatch } from './queueDrain'
import { schedulePersist } from './storage/persistence'

const connectionOf = (source: PointSource): ConnectionHint => {
  if (source === 'nmea_direct') return 'native-stream'
  return source === 'gps_connector_log' ? 'gps-log-file' : 'system-location'
}

const TIME_AND_PLACE = ['device_time', 'lat', 'lng'] as const

/** Without them a point is none, and the server would refuse the whole batch that it is in. */
const isComplete = (point: SourcePoint) => TIME_AND_PLACE.every((name) => Number.isFinite(point[name]))

const isSameFix = (one: SourcePoint | null, other: SourcePoint) =>
  TIME_AND_PLACE.every((name) => one?.[name] === other[name])

/** Takes a point from the running source. Its cost must not grow with the queue: there may be ten a second. */
export function consumePoint(point: SourcePoint): void {
  const { lastPoint, recentPoints, trackId, gpsWatchdog } = captureState.getState()
  // A source that starts again begins with the system's last fix, which may not be the last one here.
  const isKnown = [lastPoint, ...recentPoints].some((known) => isSameFix(known, point))
  if (isKnown || !isComplete(point)) return

  const arrivedAt = monotonicNow()
  const { lastPointAt } = runtime
  runtime.lastPointAt = arrivedAt
  // The app may have slept: the watchdog learns nothing of a silence that ends before its next look.
  const slept = gpsWatchdog.status === 'ok' && lastPointAt !== null && arrivedAt - lastPointAt >= GPS_LOST_AFTER_MS
  if (slept) recordDeviceEvent(trackId, 'gps_lost', { first_fix: false })
  if (slept || gpsWatchdog.status !== 'ok') {
    const lostSince = slept ? lastPointAt : gpsWatchdog.lostSince
    const lostMs = lostSince === null ? null : Math.max(0, arrivedAt - lostSince)
    recordDeviceEvent(trackId, 'gps_recovered', { lost_ms: lostMs })
  }
  if (lastPoint && lastPoint.source !== point.source) {
    recordDeviceEvent(trackId, 'source_switch', { from: lastPoint.source, to: point.source })
  }

  const { track } = runtime
  const numbered: NormalizedPoint = { ...point, sequence_no: track.nextSequenceNo }
  if (!track.isTrial) {
    track.nextSequenceNo += 1
    track.queue.push(numbered)
  }

  captureState.setState((state) => {
    const recentPoints = [...state.recentPoints, numbered].slice(-appConfig.recentPointWindow)
    return {
      gpsWatchdog: gpsWatchdog.status === 'ok' ? gpsWatchdog : GPS_WATCHDOG_OK,
      runtimeState: 'running',
      pointsReceived: state.pointsReceived + (track.isTrial ? 0 : 1),
      pointsQueued: track.queue.length,
      lastPoint: numbered,
      lastError: null,
      recentPoints,
      intervalSummary: calculateIntervalSummary(recentPoints),
      sourceStatus: {
        ...state.sourceStatus,
        state: 'running',
        started: true,
        lastPointTime: point.device_time,
        providerHint: point.provider,
        connectionHint: connectionOf(point.source),
        lastError: null,
      },
    }
  })
  void schedulePersist()
  drainFullBatch()
}

/** Whether the last point is from the source that runs. One from before may be from somewhere else by now. */
export const isLastPointLive = (): boolean => runtime.lastPointAt !== null

/**
 * How old the last point is, in ms; null when there is none. The phone may begin with an old position, so the time of the
 * fix counts. An outside receiver sends what it sees, by a clock that nobody compares with the phone's: there the arrival
 * counts.
 */
export function ageOfLastPoint(): number | null {
  const { lastPoint } = captureState.getState()
  if (lastPoint?.source !== 'nmea_direct') return lastPoint && nowFor(lastPoint.device_time) - lastPoint.device_time
  return runtime.lastPointAt === null ? null : monotonicNow() - runtime.lastPointAt
}
