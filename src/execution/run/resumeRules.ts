import { awaitsStart, type ExecutionState, type ExecutionStatus, shouldKeepCollecting } from '../executionState'

// What a cold start may take up again.

/** Why an active run can't go on here; null when it can. */
export function validateRestoredExecution(stored: {
  snapshot: Pick<ExecutionState, 'context'>
  currentUserId: string | null
  /** The version and checksum of the selected stage's roadbook on the phone. */
  cachedRoadbookVersionId: string | null
  cachedRoadbookChecksum: string | null
}): string | null {
  const { context } = stored.snapshot
  const { currentUserId, cachedRoadbookVersionId: versionId, cachedRoadbookChecksum: checksum } = stored
  if (!context) return '执行快照缺少赛段上下文。'
  if (!currentUserId || context.userId !== currentUserId) return '登录用户已变更，不能恢复上一次赛段执行。'
  if (versionId === null || context.roadbookVersionId !== versionId) {
    return '本地路书版本与执行记录不一致，请重新下载路书。'
  }
  const isKnown = context.roadbookChecksum !== null && checksum !== null
  return isKnown && context.roadbookChecksum !== checksum ? '本地路书校验值不匹配，可能已损坏，请重新下载。' : null
}

/** A check holds longer than from the evening before to any start of the next day. */
const CHECK_LASTS_MS = 48 * 3_600_000

/** A driver who was checked and never started has gone home: their next event must not stand behind that stage. */
export const isCheckOver = (
  { status, updatedAt }: Pick<ExecutionState, 'status' | 'updatedAt'>,
  now: number,
): boolean => awaitsStart(status) && now - updatedAt > CHECK_LASTS_MS

export function decideExecutionResume(run: {
  status: ExecutionStatus
  executionTrackId: string | null
  ingestionTrackId: string | null
}): 'resume' | 'track_mismatch' | 'none' {
  if (!shouldKeepCollecting(run.status)) return 'none'
  return run.executionTrackId === run.ingestionTrackId ? 'resume' : 'track_mismatch'
}

/** How long something was missing: "1 分 20 秒". */
export function formatGap(ms: number): string {
  const seconds = Math.max(0, Math.round(ms / 1000))
  if (seconds < 60) return `${seconds} 秒`
  const minutes = Math.floor(seconds / 60)
  return minutes < 60 ? `${minutes} 分 ${seconds % 60} 秒` : `${Math.floor(minutes / 60)} 小时 ${minutes % 60} 分`
}
