import { useEffect, useState } from 'react'
import { acquireSystemGnss, fixToLocation } from '@/capture/sources/systemGnss'
import { now } from '@/platform/clock'
import { type LocationReading, watchPosition } from '@/platform/location'
import { locationPermission } from '@/platform/permissions'
import { isOvertaken, type TripFix, tripFixOf } from './tripFix'

const PACE = { accuracy: 'high', intervalMs: 2000, distanceM: 5 } as const

/** Where the user is while a screen is shown, without a journey. Null until the first position; never asks for it. */
export function useLiveHere(): TripFix | null {
  const [here, setHere] = useState<TripFix | null>(null)
  useEffect(() => {
    let isShown = true
    const stops: (() => void)[] = []
    const keep = (stop: () => void) => (isShown ? stops.push(stop) : stop())
    const receive = (reading: LocationReading | null) => {
      if (!isShown || !reading) return
      const fix = tripFixOf(reading, now())
      setHere((before) => (isOvertaken(fix, before) ? before : fix))
    }

    async function watch() {
      const { granted } = await locationPermission.check()
      if (!granted || !isShown) return
      try {
        keep(acquireSystemGnss((event) => event.kind === 'fix' && receive(fixToLocation(event))))
      } catch {
        // The location service is left.
      }
      keep(await watchPosition(receive, () => {}, PACE))
    }
    watch().catch(() => {})
    return () => {
      isShown = false
      for (const stop of stops) stop()
    }
  }, [])
  return here
}
