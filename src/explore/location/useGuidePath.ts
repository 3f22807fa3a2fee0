import { useEffect, useEffectEvent, useRef, useState } from 'react'
import type { Position, TravelMode } from '../trip/exploreTrip'
import { type PlanEnds, shouldReplan } from '../trip/routeLine'
import { fetchRoutePlan, type RoutePlan } from '../trip/tripApi'

interface GuideWish {
  accessToken: string | null
  from: Position | null
  to: Position | null
  mode: TravelMode
  enabled: boolean
}

/** A planned way between two places, planned anew when one of them has moved far enough or another mode is chosen. */
export function useGuidePath({ accessToken, from, to, mode, enabled }: GuideWish) {
  const [state, setState] = useState<{ plan: RoutePlan | null; loading: boolean }>({ plan: null, loading: false })
  const inForce = useRef<(PlanEnds & { mode: TravelMode }) | null>(null)
  const isShown = useRef(true)
  useEffect(() => {
    isShown.current = true
    return () => {
      isShown.current = false
    }
  }, [])

  const ask = useEffectEvent(async () => {
    if (!enabled || !accessToken || !from || !to) return
    if (inForce.current?.mode === mode && !shouldReplan(inForce.current, from, to)) return
    const own = { from, to, mode }
    inForce.current = own
    setState((before) => ({ ...before, loading: true }))
    const answer = await fetchRoutePlan(accessToken, own).catch(() => null)
    if (inForce.current !== own || !isShown.current) return
    setState({ plan: answer && answer.line.length > 1 ? answer : null, loading: false })
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: whatever changes may ask for another way.
  useEffect(() => void ask(), [accessToken, enabled, from, to, mode])

  return { plan: enabled ? state.plan : null, loading: state.loading }
}
