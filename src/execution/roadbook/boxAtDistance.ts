import { numberOrNull } from '@/server/readers'
import { oncePerRoadbook } from './oncePerRoadbook'

/** From which distance on each box can be reached: one without a distance hides all that follow. */
const reachedFrom = oncePerRoadbook((items) => {
  let farthest = Number.NEGATIVE_INFINITY
  return items.map(({ distanceM }, index) => {
    if (index > 0) farthest = Math.max(farthest, numberOrNull(distanceM) ?? Number.POSITIVE_INFINITY)
    return farthest
  })
})

/** The box that the crew reads after so many metres: the last one whose distance has been driven. */
export function roadbookIndexAtDistance(items: Parameters<typeof reachedFrom>[0], distanceM: number): number {
  if (items.length === 0 || !Number.isFinite(distanceM)) return 0
  const marks = reachedFrom(items)
  let reached = 0
  let ahead = marks.length
  while (ahead - reached > 1) {
    const middle = (reached + ahead) >> 1
    if ((marks[middle] as number) <= distanceM) reached = middle
    else ahead = middle
  }
  return reached
}

/** Where the roadbook will stand still for the rest of the stage, told while the organisers can still mend it. */
export function describeStandstill(items: Parameters<typeof reachedFrom>[0]): { label: string; hint: string } | null {
  const box = items.find(({ distanceM }, index) => index > 0 && numberOrNull(distanceM) === null)
  if (!box) return null
  return {
    label: `第 ${box.seqNo} 格没有里程`,
    hint: '路书开到前一格就不再往前走，之后要手动翻页。请联系赛事组确认路书。',
  }
}
