import { useEffect, useEffectEvent, useMemo, useRef, useState } from 'react'
import { onNetworkReturn } from '@/platform/network'
import type { Position, TravelMode } from '../trip/exploreTrip'
import { type LineLocation, locateOnLine, OFF_ROUTE_M, type PlanEnds, shouldReplan } from '../trip/routeLine'
import { fetchRoutePlan, type RoutePlan } from '../trip/tripApi'

interface GuideWish {
  accessToken: string | null
  from: Position | null
  to: Position | null
  mode: TravelMode
  enabled: boolean
}

interface Asked extends PlanEnds {
  mode: TravelMode
}

interface Guide {
  plan: RoutePlan | null
  loading: boolean
  /** The latest way that was found, with the question. */
  last: { plan: RoutePlan; asked: Asked } | null
}

/**
 * A planned way between two places, planned anew when one of them has moved far enough, another mode is chosen, or the
 * network returns after a failure. Where nothing can be planned, `drawn` is what is left of the way planned before, as long
 * as one is on it.
 */
export function useGuidePath({ accessToken, from, to, mode, enabled }: GuideWish) {
  const [{ plan, loading, last }, setState] = useState<Guide>({ plan: null, loading: false, last: null })
  const inForce = useRef<Asked | null>(null)
  const hasFailed = useRef(false)

  const ask = useEffectEvent(async () => {
    if (!enabled || !accessToken || !from || !to) return
    if (inForce.current?.mode === mode && !shouldReplan(inForce.current, from, to)) return
    const asked = { from, to, mode }
    inForce.current = asked
    hasFailed.current = false
    setState((before) => ({ ...before, loading: true }))
    const answer = await fetchRoutePlan(accessToken, asked).catch(() => null)
    if (inForce.current !== asked) return
    hasFailed.current = answer === null
    const found = answer && answer.line.length > 1 ? answer : null
    setState((before) => ({ plan: found, loading: false, last: found ? { plan: found, asked } : before.last }))
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: whatever changes may ask for another way.
  useEffect(() => void ask(), [accessToken, enabled, from, to, mode])

  const askAnew = useEffectEvent(() => {
    if (hasFailed.current) inForce.current = null
    void ask()
  })
  useEffect(() => onNetworkReturn(() => askAnew()), [])

  const rest = useMemo(() => {
    const serves = from && to && last?.asked.mode === mode && !shouldReplan({ ...last.asked, from }, from, to)
    const location = serves ? locateOnLine(last.plan.line, from) : null
    return last && location && location.offsetM <= OFF_ROUTE_M ? restOf(last.plan, location) : null
  }, [from, to, mode, last])
  return enabled ? { plan, drawn: plan ?? rest, loading } : { plan: null, drawn: null, loading }
}

/** The way from here on, without its steps: nobody knows how many of them lie behind. */
function restOf(plan: RoutePlan, { alongM }: LineLocation): RoutePlan {
  const distanceM = Math.max(0, plan.distanceM - alongM)
  const part = plan.distanceM > 0 ? distanceM / plan.distanceM : 0
  return { ...plan, distanceM, durationS: plan.durationS && plan.durationS * part, steps: [] }
}
