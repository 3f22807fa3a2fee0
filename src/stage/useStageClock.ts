import { useEffect, useState } from 'react'
import { onAppStateChange } from '@/platform/appState'
import { now } from '@/platform/clock'

const FAST_MS = 1000
const SLOW_MS = 30_000

/**
 * The time for a page that counts something down: every second while it matters, else twice a minute. `momentOf` names
 * the one that must not fall between two ticks.
 */
export function useStageClock(
  isFast: (time: number) => boolean,
  momentOf: (time: number) => number | null = () => null,
): number {
  const [time, setTime] = useState(now)
  const period = isFast(time) ? FAST_MS : SLOW_MS
  const moment = momentOf(time)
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
  useEffect(() => {
    if (moment === null) return
    const timer = setTimeout(() => setTime(moment), Math.max(0, moment - now()))
    return () => clearTimeout(timer)
  }, [moment])
  return time
}
