import { useEffect } from 'react'
import { overspeedAlert, warningFeedback } from '@/ui/cues'

const REPEAT_MS = 800

/** Sounds until the car is slow enough again. */
export function useOverspeedAlarm(isOver: boolean): void {
  useEffect(() => {
    if (!isOver) return
    warningFeedback()
    overspeedAlert()
    const timer = setInterval(overspeedAlert, REPEAT_MS)
    return () => clearInterval(timer)
  }, [isOver])
}
