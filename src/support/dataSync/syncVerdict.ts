import type { LocalSync } from './localSync'
import { type SyncOverview, syncHeadline } from './syncOverview'

/** The answer to "is everything on the server?". */
export interface SyncVerdict {
  /** What waits for the network, in one line; null when nothing does. */
  waiting: string | null
  /** What was refused and waits for a person. */
  refused: number
  /** Whether all of that belongs to explore journeys. */
  isExploreOnly: boolean
  /** An explore journey has something that can be sent, be it once more. */
  isExploreOpen: boolean
}

export function judgeSync(
  overview: Omit<SyncOverview, 'groups'>,
  { waiting, failed }: LocalSync['explore'],
): SyncVerdict {
  const isWaiting = overview.hasPending || waiting.total > 0
  return {
    waiting: isWaiting
      ? syncHeadline({
          pendingPoints: overview.pendingPoints + waiting.points,
          pendingPasses: overview.pendingPasses + waiting.records,
          pendingPhotos: overview.pendingPhotos + waiting.photos,
          pendingFinishes: overview.pendingFinishes,
        })
      : null,
    refused: overview.refused + failed,
    isExploreOnly: overview.refused === 0,
    isExploreOpen: waiting.total + failed > 0,
  }
}

/** For the profile tab's row. */
export const syncLine = ({ refused, waiting }: SyncVerdict): string =>
  refused > 0 ? `${refused} 条需处理` : (waiting ?? '已同步')
