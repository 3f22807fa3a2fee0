import { useEffect, useState } from 'react'
import { acquireSystemGnss } from '@/capture/sources/systemGnss'
import { requestLocationWithRationale } from '@/consent/permissions/permissions'
import { isServerTimeKnown } from '@/events/serverClock'
import { onAppStateChange } from '@/platform/appState'
import { isTimeSure } from '@/platform/clock'
import { locationPermission } from '@/platform/permissions'
import { RanvikTime } from '@/platform/sensors/ranvikTime'

/**
 * A phone that was switched off since the server's last answer counts starts by its own clock, which an empty battery
 * may have set back by days. While a page with starts is open, the phone listens to satellites until they have set it.
 * Gives what asks for the right to locate, while only that is missing.
 */
export function useSatelliteTime(): (() => void) | null {
  const [mayListen, setMayListen] = useState<boolean | null>(null)
  useEffect(() => {
    if (isServerTimeKnown()) return
    const check = () =>
      locationPermission.check().then(
        ({ granted }) => setMayListen(granted),
        () => {},
      )
    void check()
    // It may have been given in the system's settings.
    return onAppStateChange((state) => state === 'active' && void check())
  }, [])
  useEffect(() => {
    if (!mayListen || isServerTimeKnown()) return
    const stop = acquireSystemGnss(() => {
      if (isTimeSure() || isServerTimeKnown()) stop()
    })
    return stop
  }, [mayListen])
  const allow = () => void requestLocationWithRationale().then(({ granted }) => setMayListen(granted))
  return mayListen === false && RanvikTime && !isServerTimeKnown() && !isTimeSure() ? allow : null
}
