import type { FinishNote } from '@/capture/trackApi'
import { distanceText } from '@/ui/texts/distance'

export type { FinishNote }

export const EARLY_FINISH_REASONS = ['车辆故障', '身体原因', '组织方要求', '其他'] as const

export const EARLY_FINISH_HOLD_MS = 3000
/** How long a finish can be taken back. */
export const FINISH_UNDO_MS = 10_000

export interface PendingFinish {
  note: FinishNote | null
  deadline: number
}

export const undoSecondsLeft = (deadline: number, now: number): number =>
  Math.max(0, Math.ceil((deadline - now) / 1000))

/** Metres to go, in the unit that suits them. */
export const formatRemaining = (metres: number | null): string =>
  metres === null || !Number.isFinite(metres) ? '—' : distanceText(Math.max(0, metres))
