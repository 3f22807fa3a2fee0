import { now } from '@/platform/clock'
import { buildSyncOverview } from './syncOverview'
import { judgeSync, syncLine } from './syncVerdict'
import { useLocalSync } from './useLocalSync'

/** Whether all of the user's data is on the server, in a few words; null until that is known. */
export function useSyncLine(userId: string): string | null {
  const local = useLocalSync(userId)
  return local && syncLine(judgeSync(buildSyncOverview({ ...local, now: now(), serverTracks: null }), local.explore))
}

export const isAllSynced = (line: string): boolean => line === '已同步'
