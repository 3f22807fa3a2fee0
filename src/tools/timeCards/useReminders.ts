/*
 * Compares the corrected time with that of the previous check ten times a second and rings if a
 * reminder lies between them.
 */
import { useEffect, useRef } from 'react'
import { chime, longTick } from '@/ui/cues'
import { correctedNow } from '../clock/clockStore'
import { crossedReminder } from './timeCards'

const CHECK_MS = 100

/** Rings before the control's minute and as it begins, while the page is there. */
export function useReminders(targetAt: number | null): void {
  const previous = useRef<number>(undefined)
  useEffect(() => {
    // Set only once and kept when the target changes, so the next timer continues where the last
    // check ended.
    previous.current ??= correctedNow()
    const timer = setInterval(() => {
      const now = correctedNow()
      const reminder = targetAt === null ? null : crossedReminder(targetAt, previous.current ?? now, now)
      if (reminder === 0) longTick()
      else if (reminder !== null) chime()
      previous.current = now
    }, CHECK_MS)
    return () => clearInterval(timer)
  }, [targetAt])
}
