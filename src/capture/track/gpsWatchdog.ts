/** Silence after a point. */
export const GPS_LOST_AFTER_MS = 10_000
/** Silence after the start, while no point has come yet. @public */
export const GPS_FIRST_FIX_GRACE_MS = 60_000
export const GPS_STUCK_AFTER_MS = 60_000
/** Between one restart and the next; the last one holds from then on. */
const RESTART_DELAYS_MS = [10_000, 20_000, 40_000, 60_000]
const LONGEST_DELAY_MS = 60_000

export interface GpsWatchdogState {
  status: 'ok' | 'reconnecting' | 'stuck'
  /** When the silence began, by the clock that nobody can set. */
  lostSince: number | null
  /** Restarts so far. */
  attempts: number
  nextRestartAt: number | null
}

export interface GpsWatchdogStep {
  state: GpsWatchdogState
  restart: boolean
  transition: null | 'lost' | 'stuck' | 'recovered'
}

export const GPS_WATCHDOG_OK: GpsWatchdogState = { status: 'ok', lostSince: null, attempts: 0, nextRestartAt: null }

export function stepGpsWatchdog(
  state: GpsWatchdogState,
  { now, lastPointAt, waitingFirstFix }: { now: number; lastPointAt: number; waitingFirstFix: boolean },
): GpsWatchdogStep {
  if (now - lastPointAt < (waitingFirstFix ? GPS_FIRST_FIX_GRACE_MS : GPS_LOST_AFTER_MS)) {
    return state.status === 'ok'
      ? { state, restart: false, transition: null }
      : { state: GPS_WATCHDOG_OK, restart: false, transition: 'recovered' }
  }
  const lostSince = state.lostSince ?? lastPointAt
  const restart = state.nextRestartAt === null || now >= state.nextRestartAt
  const attempts = state.attempts + (restart ? 1 : 0)
  const nextRestartAt = restart ? now + (RESTART_DELAYS_MS[attempts - 1] ?? LONGEST_DELAY_MS) : state.nextRestartAt
  const status = now - lostSince >= GPS_STUCK_AFTER_MS ? 'stuck' : 'reconnecting'
  const stuckNow = status === 'stuck' && state.status !== 'stuck'
  return {
    state: { status, lostSince, attempts, nextRestartAt },
    restart,
    transition: state.status === 'ok' ? 'lost' : stuckNow ? 'stuck' : null,
  }
}
