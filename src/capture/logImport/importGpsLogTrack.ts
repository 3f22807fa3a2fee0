/*
 * Replaces the live track by one read from a chosen NMEA log and, if uploading is on, sends it
 * through the same queue as a recorded one. The log is parsed and its dates are shifted before
 * anything is touched, so a cancelled choice or a log without points leaves a running recording
 * alone. The track is then held twice, as the queue in `runtime.track` and as counts and recent
 * points in `captureState`, and both are set here together.
 */
import { now } from '@/platform/clock'
import { type PickedText, pickTextFile } from '@/platform/otherApps/documentPicker'
import { errorText } from '@/server/apiRequest'
import { appConfig } from '@/server/appConfig'
import { findLogDelay } from '../sources/deviceTime'
import type { SourceStatus } from '../sources/gpsSource'
import { captureState } from '../track/captureState'
import { ingestionRuntime as runtime } from '../track/ingestionRuntime'
import { drainQueue } from '../track/queueDrain'
import { stopSource } from '../track/sourceControl'
import { schedulePersist } from '../track/storage/persistence'
import { resetTrackState } from '../track/trackReset'
import { payloadPreview } from '../trackApi'
import { calculateIntervalSummary } from '../trackPoint'
import { parseNmeaLog } from './nmeaLog'

const NO_SENTENCES = '文件中没有识别到 GGA / RMC 轨迹语句。请确认文件内容是 NMEA 日志，而不只是扩展名改成 .txt。'
const NO_POINTS = '文件已读到内容，但没有解析出有效轨迹点。请确认日志里包含有效的定位时间、经纬度和日期。'

/** Asks for the log; null when nothing was chosen. @public */
export const pickGpsLogFile = (): Promise<PickedText | null> => pickTextFile()

/** Makes a track of a log, as if it had just been recorded. What was recorded before is parked. */
export async function importGpsLogTrack(): Promise<void> {
  try {
    const file = await pickGpsLogFile()
    if (!file) return
    const { points, summary } = inPresent(parseNmeaLog(file.content))
    const lastPoint = points.at(-1)
    if (!lastPoint) return fail(summary.recognizedSentenceCount === 0 ? NO_SENTENCES : NO_POINTS)

    // The source is stopped first, since a fix that came after the reset would land in the new
    // track.
    if (runtime.currentSource) await stopSource()
    resetTrackState()
    // The parser numbers from 1 without gaps, so three points give 4 as the next number.
    Object.assign(runtime.track, { queue: points, nextSequenceNo: points.length + 1 })
    // Read after the reset, so that the preview doesn't carry the id of the track before.
    const { trackId, deviceId, activeEventId, activeUserId, uploadEnabled } = captureState.getState()
    const recentPoints = points.slice(-appConfig.recentPointWindow)
    const firstBatch = points.slice(0, appConfig.maxBatchPoints)
    captureState.setState({
      inputError: null,
      currentTrackTitle: file.name,
      runtimeState: 'stopped',
      pointsReceived: points.length,
      pointsQueued: points.length,
      lastPoint,
      lastImportedTrack: { fileName: file.name, ...summary },
      lastPayloadPreview: payloadPreview({
        trackId,
        deviceId,
        eventId: activeEventId,
        userId: activeUserId,
        points: firstBatch,
      }),
      recentPoints,
      intervalSummary: calculateIntervalSummary(recentPoints),
    })
    showStatus({ state: 'stopped', providerHint: 'gps', lastPointTime: lastPoint.device_time, lastError: null })
    void schedulePersist()
    if (uploadEnabled) await drainQueue()
  } catch (error) {
    fail(errorText(error, '导入日志文件失败'))
    void schedulePersist()
  }
}

type Log = ReturnType<typeof parseNmeaLog>

/** The dates of an old receiver, brought up to date. */
function inPresent({ points, summary }: Log): Log {
  const { startTime, endTime } = summary
  const delay = endTime === null ? 0 : findLogDelay(endTime, now())
  // All points move by the same delay, so the intervals and the rate in the summary stay right.
  // With a delay of 5000 ms, points at 1000 and 2000 come to 6000 and 7000.
  if (delay === 0 || startTime === null || endTime === null) return { points, summary }
  return {
    points: points.map((point) => ({ ...point, device_time: point.device_time + delay })),
    summary: { ...summary, startTime: startTime + delay, endTime: endTime + delay },
  }
}

const showStatus = (changes: Partial<SourceStatus>): void =>
  captureState.setState(({ sourceStatus }) => ({
    sourceStatus: { ...sourceStatus, started: false, connectionHint: 'gps-log-file', ...changes },
  }))

/**
 * While a source runs, a bad file is reported as `inputError` only, and the state of the recording
 * stays as it is.
 */
function fail(lastError: string): void {
  if (runtime.currentSource) {
    captureState.setState({ inputError: lastError })
    return
  }
  captureState.setState({ runtimeState: 'error', lastError })
  showStatus({ state: 'error', lastError })
}
