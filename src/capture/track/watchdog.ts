/*
 * Checks on a timer whether the running source still delivers points, and restarts it when
 * `stepGpsWatchdog` asks for that. A tick passes on the stored state and the last point's time,
 * then keeps the new state in `captureState` and records device events. Timer and restart flag are
 * shared by the module, so there is one watch at a time.
 */
import { now } from '@/platform/clock'
import { recordDeviceEvent } from '../deviceEvents'
import { captureState } from './captureState'
import { GPS_WATCHDOG_OK, stepGpsWatchdog } from './gpsWatchdog'
import { ingestionRuntime as runtime } from './ingestionRuntime'

const TICK_MS = 2000

let timer: ReturnType<typeof setInterval> | undefined
let restarting = false

/** Watches the source until `stopWatchdog`; a restart in between changes nothing about the time it counts from. */
export function startWatchdog(restartSource: () => Promise<void>): void {
  runtime.sourceStartedAt ??= now()
  // A second call keeps the running timer, and with it the first call's `restartSource`.
  timer ??= setInterval(() => tickWatchdog(restartSource), TICK_MS)
}

export function stopWatchdog(): void {
  clearInterval(timer)
  timer = undefined
  runtime.lastPointAt = null
  runtime.sourceStartedAt = null
  if (captureState.getState().gpsWatchdog !== GPS_WATCHDOG_OK) captureState.setState({ gpsWatchdog: GPS_WATCHDOG_OK })
}

function tickWatchdog(restartSource: () => Promise<void>): void {
  // Comes before the source check: a restart that leaves no source for a moment would otherwise
  // end the watch.
  if (restarting) return
  if (!runtime.currentSource) {
    stopWatchdog()
    return
  }
  const { gpsWatchdog, sourceMode, sourceStatus, trackId } = captureState.getState()
  if (!runtime.appActive || sourceMode !== 'gps_connector_mock') return

  const waitingFirstFix = runtime.lastPointAt === null
  // Refused from the start: a restart would ask for the permission again, every minute.
  if (waitingFirstFix && sourceStatus.state === 'error') return
  // Until the first fix the source's start stands in: started at 10000 without a point, 10000 is
  // passed on.
  const lastPointAt = runtime.lastPointAt ?? runtime.sourceStartedAt ?? now()
  const { state, restart, transition } = stepGpsWatchdog(gpsWatchdog, { now: now(), lastPointAt, waitingFirstFix })
  if (state !== gpsWatchdog) captureState.setState({ gpsWatchdog: state })
  if (transition === 'lost') recordDeviceEvent(trackId, 'gps_lost', { first_fix: waitingFirstFix })
  if (transition === 'stuck') recordDeviceEvent(trackId, 'gps_stuck', { attempts: state.attempts })
  if (!restart) return
  recordDeviceEvent(trackId, 'gps_restart', { attempt: state.attempts })
  restarting = true
  // Not awaited; a rejected restart frees the flag too, so later ticks can try again.
  restartSource()
    .catch(() => {})
    .finally(() => {
      restarting = false
    })
}
