import { useEffect, useRef } from 'react'
import { monotonicNow } from '@/platform/monotonicClock'
import { warningFeedback } from '@/ui/cues'

export type CloseReason = 'manual' | 'idle' | 'near_waypoint'

const NEAR_WAYPOINT_M = 300
const IDLE_MS = 30_000
const IDLE_CHECK_MS = 1000

/**
 * The crew needs its roadbook back: when nobody takes photos, and when a waypoint comes near. Gives what counts as use.
 */
export function useViewfinderReturn(
  race: { nextWaypointM: number | null } | null,
  onClose: (reason: CloseReason) => void,
): () => void {
  const lastUse = useRef(monotonicNow())
  const close = useRef(onClose)
  useEffect(() => {
    close.current = onClose
  })

  const isRace = race !== null
  useEffect(() => {
    if (!isRace) return
    const timer = setInterval(() => {
      if (monotonicNow() - lastUse.current >= IDLE_MS) close.current('idle')
    }, IDLE_CHECK_MS)
    return () => clearInterval(timer)
  }, [isRace])

  const distance = race?.nextWaypointM ?? null
  const isNear = distance !== null && distance <= NEAR_WAYPOINT_M
  // A viewfinder that is opened beside a waypoint is there to photograph it.
  const wasNear = useRef(isNear)
  useEffect(() => {
    if (isNear && !wasNear.current) {
      warningFeedback()
      close.current('near_waypoint')
    }
    wasNear.current = isNear
  }, [isNear])

  return () => {
    lastUse.current = monotonicNow()
  }
}
