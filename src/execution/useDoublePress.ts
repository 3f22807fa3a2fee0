import { useRef } from 'react'
import { monotonicNow } from '@/platform/monotonicClock'

/** Calls the action at the second of two quick presses. A third one begins a new pair. */
export function useDoublePress(action: () => void, withinMs: number): () => void {
  const first = useRef(Number.NEGATIVE_INFINITY)
  return () => {
    const at = monotonicNow()
    const isSecond = at - first.current <= withinMs
    first.current = isSecond ? Number.NEGATIVE_INFINITY : at
    if (isSecond) action()
  }
}
