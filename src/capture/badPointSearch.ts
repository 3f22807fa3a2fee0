import { appConfig } from '@/server/appConfig'
import { meaningOf } from '@/server/meaning'

// A single bad point makes the server refuse the whole batch that it is in. The batch is halved until that point is
// alone, so that the others arrive.

/** After so many single points in a row that were refused, it isn't the points. */
const MOST_LONE_REFUSALS = 10

interface Search {
  /** The bad point is among so many at the start of the queue; 0 when none is known. */
  suspects: number
  size: number
  loneRefusals: number
}

const searches = new Map<string, Search>()
const searchOf = (trackId: string): Search =>
  searches.get(trackId) ?? { suspects: 0, size: Number.POSITIVE_INFINITY, loneRefusals: 0 }

/** How many points the next batch of a track may have. */
export function batchSizeFor(trackId: string, most: number = appConfig.maxBatchPoints): number {
  const { suspects, size } = searchOf(trackId)
  return suspects > 0 ? Math.max(1, suspects >> 1) : Math.min(most, size)
}

export function noteAccepted(trackId: string, count: number): void {
  const search = searches.get(trackId)
  if (!search) return
  const suspects = Math.max(0, search.suspects - count)
  const size = search.suspects > 0 ? search.size : search.size * 2
  if (suspects === 0 && size >= appConfig.maxBatchPoints) searches.delete(trackId)
  else searches.set(trackId, { suspects, size, loneRefusals: 0 })
}

/** What to do with a batch that was refused for good: send half of it, or set it or all that waits aside. */
export function judgeRefusal(
  trackId: string,
  refusal: { status: number },
  count: number,
): 'halve' | 'batch' | 'everything' {
  // Other refusals are about the track, not about what is in the batch.
  if (meaningOf(refusal) !== 'faulty') return 'batch'
  const search = searchOf(trackId)
  if (search.loneRefusals >= MOST_LONE_REFUSALS) return 'everything'
  if (count > 1) {
    searches.set(trackId, { ...search, suspects: count })
    return 'halve'
  }
  const loneRefusals = search.loneRefusals + 1
  searches.set(trackId, { suspects: 0, size: 1, loneRefusals })
  return loneRefusals >= MOST_LONE_REFUSALS ? 'everything' : 'batch'
}
