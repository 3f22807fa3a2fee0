import type { LiveBarStatus } from '@/ui/LiveExecutionBar'
import type { ExecutionStatus } from './executionState'

const BARS: Partial<Record<ExecutionStatus, LiveBarStatus>> = {
  waiting_start: { status: '等待发车', urgent: false },
  running: { status: '进行中', urgent: false },
  finish_armed: { status: '已到终点 · 点结束', urgent: true },
  syncing: { status: '正在上传数据', urgent: false },
  sync_failed: { status: '数据待补传', urgent: true },
}

/** What the bar above the tabs says of a run; null when there is nothing to go back to. */
export const describeLiveBar = (status: ExecutionStatus): LiveBarStatus | null => BARS[status] ?? null
