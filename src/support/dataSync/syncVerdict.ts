import type { LocalSync } from './localSync'
import { type SyncOverview, syncHeadline } from './syncOverview'

export function judgeSync(overview: Omit<SyncOverview, 'groups'>, { waiting, failed }: LocalSync['explore']) {
  const isWaiting = overview.hasPending || waiting.total > 0
  return {
    /** What waits for the network, in one line; null when nothing does. */
    waiting: isWaiting
      ? syncHeadline({
          pendingPoints: overview.pendingPoints + waiting.points,
          pendingPasses: overview.pendingPasses + waiting.records,
          pendingPhotos: overview.pendingPhotos + waiting.photos,
          pendingFinishes: overview.pendingFinishes,
        })
      : null,
    /** What was refused and waits for a person. */
    refused: overview.refused + failed,
    /** Whether all of that belongs to explore journeys. */
    isExploreOnly: overview.refused === 0,
    /** An explore journey has something that can be sent, be it once more. */
    isExploreOpen: waiting.total + failed > 0,
  }
}
/** The answer to "is everything on the server?". */
export type SyncVerdict = ReturnType<typeof judgeSync>

/** For the profile tab's row. */
export const syncLine = ({ refused, waiting }: SyncVerdict): string =>
  refused > 0 ? `${refused} 条需处理` : (waiting ?? '已同步')
