import { useEffect, useEffectEvent, useRef } from 'react'
import { finishZoneFeedback, waypointPassedFeedback } from '@/ui/cues'
import { isAtPoint } from '../trip/targets'
import { stillPrompted } from './liveTrip'
import type { CheckinFlow } from './useCheckinFlow'
import type { LiveRun } from './useLiveTrip'

type Seen = Pick<LiveRun, 'trip' | 'here' | 'stillSince' | 'approach' | 'isInFinishZone'>
type Flow = Pick<CheckinFlow, 'layer' | 'isOpen' | 'prompt' | 'close'>

/**
 * Offers the check-in on arrival at a point, once until it has been left, and no longer than one is there: whoever drives
 * on without a touch sees the road again. Tells of the finish zone as well.
 */
export function usePrompts({ trip, here, stillSince, approach, isInFinishZone }: Seen, flow: Flow, isEnding: boolean) {
  const offered = flow.layer?.kind === 'prompt' && !flow.layer.prompt.manual ? flow.layer.prompt.point : null
  const prompted = useRef<ReadonlySet<string>>(new Set())
  useEffect(() => {
    if (offered) prompted.current = new Set([...prompted.current, offered.pointKey])
  }, [offered])
  useEffect(() => {
    if (here && prompted.current.size > 0) prompted.current = stillPrompted(prompted.current, trip, here)
  }, [here, trip])

  const offer = useEffectEvent(() => {
    if (approach?.kind !== 'arrived' || flow.isOpen() || isEnding) return
    if (prompted.current.has(approach.point.pointKey)) return
    waypointPassedFeedback()
    flow.prompt(approach.point, false)
  })
  const arrivedKey = approach?.kind === 'arrived' ? approach.point.pointKey : null
  useEffect(() => {
    if (arrivedKey !== null) offer()
  }, [arrivedKey])

  // Somebody who stands at the edge is still there, however the position wanders.
  const hasLeft = offered !== null && here !== null && stillSince === null && !isAtPoint(offered, here, here.accuracyM)
  const leave = useEffectEvent(() => {
    flow.close()
    // Another place may have been reached meanwhile.
    offer()
  })
  useEffect(() => {
    if (hasLeft) leave()
  }, [hasLeft])

  useEffect(() => {
    if (isInFinishZone) finishZoneFeedback()
  }, [isInFinishZone])
}
