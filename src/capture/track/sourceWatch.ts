import { monotonicNow } from '@/platform/monotonicClock'
import { recordDeviceEvent } from '../deviceEvents'
import { captureState } from './captureState'
import { GPS_WATCHDOG_OK, stepGpsWatchdog } from './gpsWatchdog'
import { ingestionRuntime as runtime } from './ingestionRuntime'

const TICK_MS = 2000

let timer: ReturnType<typeof setInterval> | undefined
let restarting = false

/** Watches the source until `stopWatchdog`; a restart in between changes nothing about the time it counts from. */
export function startWatchdog(restartSource: () => Promise<void>): void {
  runtime.sourceStartedAt ??= monotonicNow()
  timer ??= setInterval(() => tickWatchdog(restartSource), TICK_MS)
}

export function stopWatchdog(): void {
  clearInterval(timer)
  timer = undefined
  runtime.lastPointAt = null
  runtime.sourceStartedAt = null
  if (captureState.getState().gpsWatchdog !== GPS_WATCHDOG_OK) captureState.setState({ gpsWatchdog: GPS_WATCHDOG_OK })
}

/** For how long the source has given no point, whichever it is. */
export function silenceMs(): number {
  const since = runtime.lastPointAt ?? runtime.sourceStartedAt
  return since === null ? 0 : monotonicNow() - since
}

function tickWatchdog(restartSource: () => Promise<void>): void {
  if (restarting) return
  if (!runtime.currentSource) {
    stopWatchdog()
    return
  }
  const { gpsWatchdog, sourceMode, trackId } = captureState.getState()
  if (!runtime.appActive || sourceMode !== 'gps_connector_mock') return

  const waitingFirstFix = runtime.lastPointAt === null
  const lastPointAt = runtime.lastPointAt ?? runtime.sourceStartedAt ?? monotonicNow()
  const { state, restart, transition } = stepGpsWatchdog(gpsWatchdog, {
    now: monotonicNow(),
    lastPointAt,
    waitingFirstFix,
  })
  if (state !== gpsWatchdog) captureState.setState({ gpsWatchdog: state })
  if (transition === 'lost') recordDeviceEvent(trackId, 'gps_lost', { first_fix: waitingFirstFix })
  if (transition === 'stuck') recordDeviceEvent(trackId, 'gps_stuck', { attempts: state.attempts })
  if (!restart) return
  restarting = true
  restartQuietly(restartSource, state.attempts)
    .catch(() => {})
    .finally(() => {
      restarting = false
    })
}

/**
 * A source that could not start may be able to now, with the location services on again. The permission isn't asked for
 * by itself: the driver has refused it, or is still looking at the question.
 */
async function restartQuietly(restartSource: () => Promise<void>, attempt: number): Promise<void> {
  const source = runtime.currentSource
  if (!captureState.getState().sourceStatus.started && !(await source?.startsQuietly?.())) return
  if (!source || runtime.currentSource !== source) return
  recordDeviceEvent(captureState.getState().trackId, 'gps_restart', { attempt })
  await restartSource()
}
