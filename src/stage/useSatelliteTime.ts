import { useEffect } from 'react'
import { acquireSystemGnss } from '@/capture/sources/systemGnss'
import { isServerTimeKnown } from '@/events/serverClock'
import { isTimeSure } from '@/platform/clock'
import { locationPermission } from '@/platform/permissions'

/**
 * A phone that was switched off since the server's last answer counts starts by its own clock, which an empty battery
 * may have set back by days. While a page with starts is open, the phone listens to satellites until they have set it.
 */
export function useSatelliteTime(): void {
  useEffect(() => {
    if (isServerTimeKnown()) return
    let stop = () => {}
    let isLeft = false
    const listen = () => {
      stop = acquireSystemGnss(() => {
        if (isTimeSure() || isServerTimeKnown()) stop()
      })
    }
    locationPermission.check().then(
      ({ granted }) => granted && !isLeft && listen(),
      () => {},
    )
    return () => {
      isLeft = true
      stop()
    }
  }, [])
}
