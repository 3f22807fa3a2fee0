import { useEffect, useState } from 'react'
import { onAppStateChange } from '@/platform/appState'
import { now } from '@/platform/clock'

const FAST_MS = 1000
const SLOW_MS = 30_000

/** The time for a page that counts something down: every second while it matters, else twice a minute. */
export function useStageClock(isFast: (time: number) => boolean): number {
  const [time, setTime] = useState(now)
  const period = isFast(time) ? FAST_MS : SLOW_MS
  useEffect(() => {
    const tick = () => setTime(now())
    const timer = setInterval(tick, period)
    // In the background no timer runs.
    const stop = onAppStateChange((state) => state === 'active' && tick())
    return () => {
      clearInterval(timer)
      stop()
    }
  }, [period])
  return time
}
