import { useFocusEffect } from 'expo-router'
import { type ReactNode, useCallback, useReducer } from 'react'
import { correctedNow } from '../clock/clockStore'

/** At this pace running milliseconds look alive. */
const REDRAW_MS = 47

const paces = new Map<number, { listeners: Set<() => void>; timer: ReturnType<typeof setInterval> }>()

/** Calls the listener at this pace. All that is redrawn at one pace is redrawn in one go. */
function every(ms: number, listener: () => void): () => void {
  let pace = paces.get(ms)
  if (!pace) {
    const listeners = new Set<() => void>()
    const timer = setInterval(() => {
      for (const each of listeners) each()
    }, ms)
    pace = { listeners, timer }
    paces.set(ms, pace)
  }
  const { listeners, timer } = pace
  listeners.add(listener)
  return () => {
    listeners.delete(listener)
    if (listeners.size > 0 || paces.get(ms)?.timer !== timer) return
    clearInterval(timer)
    paces.delete(ms)
  }
}

/** Redraws the calling component again and again while its page is in front. */
export function useTicker(ms: number = REDRAW_MS): void {
  const [, redraw] = useReducer((count: number) => count + 1, 0)
  useFocusEffect(useCallback(() => every(ms, redraw), [ms]))
}

interface LiveProps {
  everyMs?: number
  /** Gets the corrected time. */
  children: (now: number) => ReactNode
}

/** The part of a page that runs with the time; what stands around it isn't drawn again. */
export function Live({ everyMs, children }: LiveProps): ReactNode {
  useTicker(everyMs)
  return children(correctedNow())
}
