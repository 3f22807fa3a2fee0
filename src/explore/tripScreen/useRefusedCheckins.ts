import { useEffect, useEffectEvent, useRef } from 'react'
import type { LocalCheckin } from '../journey/localJourney'
import type { ExploreTrip } from '../trip/exploreTrip'

/** Whoever was told that a check-in is recorded hears as well when the server refuses it, while the place is still near. */
export function useRefusedCheckins(
  checkins: readonly LocalCheckin[],
  { points }: Pick<ExploreTrip, 'points'>,
  onNotice: (text: string) => void,
): void {
  const known = useRef<ReadonlySet<string> | null>(null)
  const look = useEffectEvent(() => {
    const refused = checkins.filter(({ failed }) => failed !== undefined)
    const latest = refused.findLast(({ clientId }) => known.current?.has(clientId) === false)
    known.current = new Set(refused.map(({ clientId }) => clientId))
    const place = points.find(({ pointKey }) => pointKey === latest?.pointKey)
    if (latest && place) onNotice(`${place.name}的打卡没被接受：${latest.failed}`)
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: they tell when there is something new.
  useEffect(() => look(), [checkins])
}
