import type { ExecutionStatus } from '@/execution/executionState'
import { kilometres } from '@/ui/texts/distance'
import { durationText } from '@/ui/texts/localTime'

type SentData =
  | { state: 'synced' }
  | { state: 'syncing' }
  | { state: 'pending'; points: number; nodes: number }
  /** Sent, but not all of it was taken. */
  | { state: 'refused'; text: string }

/** Always with hours, and to the nearest second, other than on the stage's card. */
export function formatCompletionElapsed(seconds: number | null | undefined): string | null {
  if (typeof seconds !== 'number' || !Number.isFinite(seconds) || seconds < 0) return null
  return durationText(Math.round(seconds), true)
}

export function summarizeCompletion(run: {
  status: ExecutionStatus
  /** The time of the stage as the server has worked it out. */
  elapsedS: number | null
  totalM: number
  validatedWaypoints: number
  totalWaypoints: number
  pendingPoints: number
  pendingNodes: number
  /** What the server refuses for good, in words. */
  refused?: string | null
}) {
  const points = Math.max(0, run.pendingPoints)
  const nodes = Math.max(0, run.pendingNodes)
  const isPending = points > 0 || nodes > 0 || run.status === 'sync_failed'
  const data: SentData =
    run.status === 'syncing'
      ? { state: 'syncing' }
      : isPending
        ? { state: 'pending', points, nodes }
        : run.refused
          ? { state: 'refused', text: run.refused }
          : { state: 'synced' }
  const { validatedWaypoints: validated, totalWaypoints: total } = run
  return {
    elapsed:
      formatCompletionElapsed(run.elapsedS) ??
      (data.state === 'synced' || data.state === 'refused' ? '—' : '上传后显示'),
    distance: `${kilometres(Math.max(0, run.totalM), 1)} km`,
    waypoints: total > 0 ? `已过 ${validated} / 应过 ${total}` : '本段没有航点',
    allWaypoints: total > 0 && validated >= total,
    data,
  }
}

/** What the driver reads at the end of a stage. */
export type CompletionSummary = ReturnType<typeof summarizeCompletion>
