import { now, setUnderWay } from '@/platform/clock'
import { errorText } from '@/server/apiRequest'
import { recordDeviceEvent } from '../deviceEvents'
import type { GpsSource, SourceMode, SourceStatus } from '../sources/gpsSource'
import { createRawDirectGpsSource } from '../sources/rawStreamSource'
import { createMockLocationGpsSource } from '../sources/systemLocationSource'
import { captureState } from './captureState'
import { ingestionRuntime as runtime, SEQUENCE_GAP } from './ingestionRuntime'
import { consumePoint } from './pointIntake'
import { drainQueue, keepDraining } from './queueDrain'
import { startWatchdog, stopWatchdog } from './sourceWatch'
import { persistNow, schedulePersist } from './storage/persistence'
import { readStoredData } from './storage/restore'

const UNKNOWN_SOURCE_ERROR = '未知数据源错误'
/** A stage that runs doesn't wait for the driver to find out that its receiver was off. */
const TRY_AGAIN_AFTER_MS = 10_000

const sources: Record<SourceMode, GpsSource> = {
  gps_connector_mock: createMockLocationGpsSource(),
  nmea_direct: createRawDirectGpsSource(),
}

let unsubscribe = () => {}
/** The next source, which was started already to see whether it can be used. */
let readySource: GpsSource | null = null
/** Counts starts and stops, so that one which was overtaken while it waited can tell. */
let turn = 0
let lastStop: Promise<unknown> = Promise.resolve()

/** Starts the source of the current mode unless one runs. Never fails; the state tells how it went. */
export async function start(): Promise<void> {
  // A track of an earlier run has to be there first: it may be the one that goes on.
  await readStoredData()
  if (runtime.currentSource) {
    // A source that was refused stays current, for the watchdog to try again. A driver who asks doesn't wait for that.
    const { state, started } = captureState.getState().sourceStatus
    if (state === 'error' && !started) await restartSource()
    return
  }
  const { track } = runtime
  if (track.restored) track.nextSequenceNo += SEQUENCE_GAP
  track.restored = false

  captureState.setState({ inputError: null, cutOffAt: null })
  setUnderWay('track', true)

  const source = sources[captureState.getState().sourceMode]
  runtime.currentSource = source
  turn += 1
  const own = turn
  // Why the last try failed stands until this one has settled.
  showSource({ state: 'starting' })
  startWatchdog(restartSource)
  keepDraining()
  try {
    await lastStop
    if (turn !== own) return
    unsubscribe = source.subscribe(consumePoint)
    if (source !== readySource) await source.start()
    readySource = null
    const status = await source.getStatus()
    if (turn !== own) return
    captureState.setState({ runtimeState: status.state, sourceStatus: status, lastError: status.lastError })
  } catch (error) {
    if (turn !== own) return
    unsubscribe()
    runtime.currentSource = null
    const lastError = errorText(error, UNKNOWN_SOURCE_ERROR)
    showSource({ state: 'unsupported', started: false, lastError })
    captureState.setState({ lastError })
    if (runtime.stageRun) setTimeout(() => turn === own && void start(), TRY_AGAIN_AFTER_MS)
  }
}

function showSource(changes: Pick<SourceStatus, 'state'> & Partial<SourceStatus>): void {
  captureState.setState(({ sourceStatus }) => ({
    runtimeState: changes.state,
    sourceStatus: { ...sourceStatus, ...changes },
  }))
}

/** Points stop at once; resolves when the source has let go of the device. */
export async function stopSource(): Promise<void> {
  turn += 1
  unsubscribe()
  const source = runtime.currentSource
  runtime.currentSource = null
  if (!source) return
  showSource({ state: 'stopped', started: false })
  const stopped = source.stop()
  lastStop = stopped.catch(() => {})
  await stopped
}

/** The recording ends, and what is queued waits. */
export async function stopCollecting(): Promise<void> {
  stopWatchdog()
  await stopSource()
}

/**
 * Stops recording, then sends what is queued. The track stays. In this order, because sending a day's backlog takes
 * minutes, and the way home is no part of the track. A stage run names its track: one after it goes on.
 */
export async function stop({ trackId }: { trackId?: string } = {}): Promise<void> {
  if (trackId !== undefined && trackId !== captureState.getState().trackId) return
  await stopCollecting()
  showSource({ state: 'stopped', started: false })
  setUnderWay('track', false)
  // A drain that was under way has left the latest fixes to the next one.
  if (await drainQueue()) await drainQueue()
  void schedulePersist()
}

/**
 * Starts a source beside the one that runs, before that one is given up. Resolves to why it can't, or null; then the
 * next start takes it as it is.
 */
export async function tryToStart(mode: SourceMode): Promise<string | null> {
  const source = sources[mode]
  try {
    await source.start()
    const { state, lastError } = await source.getStatus()
    if (state !== 'error' && state !== 'unsupported') {
      readySource = source
      return null
    }
    await source.stop()
    return lastError ?? UNKNOWN_SOURCE_ERROR
  } catch (error) {
    return errorText(error, UNKNOWN_SOURCE_ERROR)
  }
}

export async function restartSource(): Promise<void> {
  const stopped = stopSource()
  const own = turn
  await stopped.catch(() => {})
  // Somebody stopped it for good meanwhile, or started it again.
  if (turn !== own) return
  await start()
}

/** For a restart of the app: resolves when everything is on disk. */
export async function prepareRestart(): Promise<void> {
  await stopCollecting()
  await persistNow()
}

export async function refreshSourceStatus(): Promise<SourceStatus> {
  const source = runtime.currentSource
  const status = await source?.getStatus()
  if (!status || runtime.currentSource !== source) return captureState.getState().sourceStatus
  captureState.setState(({ lastError }) => ({
    runtimeState: status.state,
    sourceStatus: status,
    lastError: status.lastError ?? lastError,
  }))
  return status
}

/** Goes on with a track after a cold start. False when a source runs already. */
export async function resumeCollecting(): Promise<boolean> {
  if (runtime.currentSource) return false
  runtime.track.restored = true
  const { cutOffAt, trackId } = captureState.getState()
  if (cutOffAt !== null) {
    recordDeviceEvent(trackId, 'cold_start_resume', { gap_ms: Math.max(0, now() - cutOffAt) })
  }
  await start()
  void schedulePersist()
  return true
}

/** In the background the system holds positions back: no reason to restart the source, but to save what there is. */
export function setAppActive(active: boolean): void {
  runtime.appActive = active
  if (active) void startIfAllowedNow()
  else void persistNow()
}

/** The driver comes back from the system's settings, where the location was allowed or switched on. */
async function startIfAllowedNow(): Promise<void> {
  const source = runtime.currentSource
  if (captureState.getState().sourceStatus.state !== 'error' || !(await source?.startsQuietly?.())) return
  if (runtime.currentSource === source) await restartSource()
}
