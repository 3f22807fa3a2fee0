import { useRef } from 'react'
import { now } from '@/platform/clock'

/** Calls the action at the second of two quick presses. A third one begins a new pair. */
export function useDoublePress(action: () => void, withinMs: number): () => void {
  const first = useRef(0)
  return () => {
    const at = now()
    const isSecond = at >= first.current && at - first.current <= withinMs
    first.current = isSecond ? 0 : at
    if (isSecond) action()
  }
}
