import { useEffect, useState } from 'react'
import { PositionTracker } from './positionTracker'
import { isOvertaken, type TripFix } from './tripFix'

const PACE = { accuracy: 'high', intervalMs: 2000, distanceM: 5 } as const

/** Where the user is while a screen is shown, without a journey. Null until the first position; never asks for it. */
export function useLiveHere(): TripFix | null {
  const [here, setHere] = useState<TripFix | null>(null)
  useEffect(() => {
    const tracker = new PositionTracker(PACE, (fix) => setHere((before) => (isOvertaken(fix, before) ? before : fix)))
    void tracker.start()
    return () => tracker.stop()
  }, [])
  return here
}
