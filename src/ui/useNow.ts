import { useEffect, useState } from 'react'
import { now } from '@/platform/clock'

/** The time, again and again for as long as the component is there. */
export function useNow(everyMs: number): number {
  const [time, setTime] = useState(now)
  useEffect(() => {
    const timer = setInterval(() => setTime(now()), everyMs)
    return () => clearInterval(timer)
  }, [everyMs])
  return time
}
