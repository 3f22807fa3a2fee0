import { useEffect, useState } from 'react'
import { monotonicNow } from '@/platform/monotonicClock'

/**
 * Seconds that go down to 0 one by one while the screen is open. Timers stand still while the user looks for the code in
 * another app, so the time that has passed there is taken off with the next one.
 */
export function useCountdown(): [seconds: number, start: (seconds: number) => void] {
  const [seconds, setSeconds] = useState(0)
  const [end, setEnd] = useState(0)

  useEffect(() => {
    if (seconds <= 0) return
    const timer = setTimeout(() => {
      const left = Math.ceil((end - monotonicNow()) / 1000)
      setSeconds(Math.max(0, Math.min(seconds - 1, left)))
    }, 1000)
    return () => clearTimeout(timer)
  }, [seconds, end])

  function start(from: number) {
    setEnd(monotonicNow() + from * 1000)
    setSeconds(from)
  }
  return [seconds, start]
}
