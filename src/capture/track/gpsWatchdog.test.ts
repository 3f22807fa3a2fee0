/*
 * Feeds the watchdog made-up times and checks its restarts and transitions. Each step gets the
 * state that the one before returned, so no timers are needed.
 */
import { expect, test } from 'vitest'
import { GPS_WATCHDOG_OK, stepGpsWatchdog } from './gpsWatchdog'

/** Steps every two seconds of silence; what happened, by second. */
function silence(seconds: number, waitingFirstFix: boolean) {
  const happened: [number, string][] = []
  let watchdog = GPS_WATCHDOG_OK
  for (let second = 2; second <= seconds; second += 2) {
    const { state, restart, transition } = stepGpsWatchdog(watchdog, {
      now: second * 1000,
      lastPointAt: 0,
      waitingFirstFix,
    })
    if (transition) happened.push([second, transition])
    if (restart) happened.push([second, `restart ${state.attempts}`])
    watchdog = state
  }
  return { happened, watchdog }
}

// Each delay counts from the restart before it: 10 s of silence, then 10, 20, 40 and from there on
// 60 more give 10, 20, 40, 80, 140 and 200.
test('after a point, restarts come at growing distances', () => {
  expect(silence(200, false).happened).toEqual([
    [10, 'lost'],
    [10, 'restart 1'],
    [20, 'restart 2'],
    [40, 'restart 3'],
    [60, 'stuck'],
    [80, 'restart 4'],
    [140, 'restart 5'],
    [200, 'restart 6'],
  ])
})

// The silence counts from 0, so after the minute of grace it is already long enough for 'stuck',
// though the transition reported is 'lost'.
test('the first fix gets a minute; then the GPS is stuck at once', () => {
  const { happened, watchdog } = silence(60, true)
  expect(happened).toEqual([
    [60, 'lost'],
    [60, 'restart 1'],
  ])
  expect(watchdog.status).toBe('stuck')
  const recent = { now: 61_000, lastPointAt: 60_500, waitingFirstFix: false }
  expect(stepGpsWatchdog(watchdog, recent)).toEqual({ state: GPS_WATCHDOG_OK, restart: false, transition: 'recovered' })
})
