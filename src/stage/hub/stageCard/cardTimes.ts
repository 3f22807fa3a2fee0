/*
 * Turns the times and tones of a stage card into display texts, a corrected clock and badge
 * colours. These are plain functions without state, so the caller passes in the present time.
 */
import type { StageTask } from '@/events/stageTasks'
import { formatStartClock } from '@/events/startSchedule'
import type { StatusView } from '@/events/statusLabels'
import { palette } from '@/ui/theme'
import { formatElapsed, type MyStageStatus } from '../myStageStatus'

/** Hours and minutes. */
export const clockOf = (time: string | null | undefined): string | null => formatStartClock(time)?.slice(0, 5) ?? null

/** When the user came to the stage's end, and how long it took. */
export function completionText({ completedAt, completedElapsedS }: MyStageStatus): string {
  // The clock text is cut to five characters, 14:05:30 to 14:05. With no completion time the
  // sentence falls back to 已跑完.
  const clock = clockOf(completedAt)
  const elapsed = formatElapsed(completedElapsedS)
  // A missing elapsed time is filtered out before joining, so no separator is left dangling.
  return [clock ? `${clock} 跑完` : '已跑完', elapsed && `用时 ${elapsed}`].filter(Boolean).join(' · ')
}

/** Planned starts count by the organiser's clock, not by the phone's. */
export const serverTime = ({ clockOffsetMs }: StageTask, now: number): number => now + clockOffsetMs

/**
 * Tones without an entry take the neutral border, a transparent background and muted text from the
 * fallbacks below.
 */
const BADGES: Partial<Record<StatusView['tone'], { border: string; background: string; text: string }>> = {
  warning: { border: '#C77A2E', background: 'rgba(199, 122, 46, 0.16)', text: palette.warningText },
  accent: { border: palette.accent, background: 'rgba(255, 90, 31, 0.18)', text: palette.accentText },
  danger: { border: '#C0503C', background: 'rgba(192, 80, 60, 0.18)', text: palette.dangerText },
}

export const startBadgeStyle = (tone: StatusView['tone']) => ({
  borderColor: BADGES[tone]?.border ?? palette.border,
  backgroundColor: BADGES[tone]?.background ?? 'transparent',
})

export const startBadgeTextStyle = (tone: StatusView['tone']) => ({ color: BADGES[tone]?.text ?? palette.textMuted })
