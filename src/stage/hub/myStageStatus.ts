import type { StageProgress } from '@/events/stageTasks'
import { type ExecutionStatus, isExecutionActive } from '@/execution/executionState'
import { durationText } from '@/ui/texts/localTime'

/** How far the user has come with a stage: what the server knows, and the run on this phone. */
export interface MyStageStatus {
  kind: 'not_started' | 'running' | 'pending_upload' | 'completed' | 'rerun'
  completedAt: string | null
  completedElapsedS: number | null
  rerunFrom: string | null
  /** The server has an unfinished track of the stage that this phone doesn't drive. */
  interrupted: boolean
}

export interface LocalRun {
  status: ExecutionStatus
  stageId: string | null
  /** The run has ended here because another phone goes on with it. */
  isHandedOver?: boolean
}

export function resolveMyStageStatus({
  stageId,
  progress,
  local,
}: {
  stageId: string
  progress: StageProgress
  local: LocalRun
}): MyStageStatus {
  const { trackStatus, completedAt, completedElapsedS, rerunFrom } = progress
  const known = { completedAt, completedElapsedS, rerunFrom, interrupted: false }
  const own = local.stageId === stageId ? local.status : null
  if (own && isExecutionActive(own)) return { ...known, kind: 'running' }
  // Only the server knows how far the other phone has come. When that one dies too, the driver comes back to this one.
  const status = local.isHandedOver ? null : own
  if (status === 'sync_failed') return { ...known, kind: 'pending_upload' }
  if (status === 'completed' && trackStatus !== 'completed') return { ...known, kind: 'completed', rerunFrom: null }
  if (trackStatus === 'completed') return { ...known, kind: rerunFrom ? 'rerun' : 'completed' }
  return { ...known, kind: 'not_started', interrupted: trackStatus === 'running' }
}

/** Cut to whole seconds: a stage isn't over before it is. */
export function formatElapsed(seconds: number | null): string | null {
  return seconds === null || !(seconds >= 0) ? null : durationText(Math.floor(seconds))
}

export type FoldReason = 'completed' | 'ended' | 'cancelled'

/**
 * Why a stage needs no more than one line; null when it does. The organiser may let a crew run a finished stage of which the
 * server has no run.
 */
export function stageFoldReason(
  stageStatus: string,
  kind: MyStageStatus['kind'],
  rerunFrom: string | null = null,
): FoldReason | null {
  if (kind === 'completed') return 'completed'
  if (kind !== 'not_started' || (stageStatus === 'finished' && rerunFrom)) return null
  return stageStatus === 'finished' ? 'ended' : stageStatus === 'cancelled' ? 'cancelled' : null
}

export const sortFoldedLast = <T>(items: readonly T[], isFolded: (item: T) => boolean): T[] => [
  ...items.filter((item) => !isFolded(item)),
  ...items.filter(isFolded),
]
