import { useEffect, useState } from 'react'
import { now } from '@/platform/clock'

/** The time, again and again for as long as the component is there. */
export function useNow(everyMs: number, read = now): number {
  const [time, setTime] = useState(read)
  useEffect(() => {
    const timer = setInterval(() => setTime(read()), everyMs)
    return () => clearInterval(timer)
  }, [everyMs, read])
  return time
}
