import { useEffect, useState } from 'react'
import { PositionTracker } from './positionTracker'
import { isOvertaken, type TripFix } from './tripFix'

const PACE = { accuracy: 'high', intervalMs: 2000, distanceM: 5 } as const

/** Where the user is, for screens outside a journey. Null until the first position; never asks for the permission. */
export function useLiveHere(): TripFix | null {
  const [here, setHere] = useState<TripFix | null>(null)
  useEffect(() => {
    const tracker = new PositionTracker(PACE, (fix) => setHere((before) => (isOvertaken(fix, before) ? before : fix)))
    void tracker.start()
    return () => tracker.stop()
  }, [])
  return here
}
