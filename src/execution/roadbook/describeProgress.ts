/*
 * Tells in one line of Chinese which box the drive has reached, or that there are none.
 */
import type { RoadbookItem } from '@/events/roadbook/roadbookDocument'
import type { ExecutionProgress } from '../executionState'

interface Course {
  items: readonly Pick<RoadbookItem, 'seqNo'>[]
  progress: Pick<ExecutionProgress, 'currentIndex'>
}

/** The box at which a drive has arrived, in a line. */
export function describeProgress({ items, progress }: Course): string {
  if (items.length === 0) return '当前路书没有路书格。'
  // An index of -1 or past the end still names a real box.
  const index = Math.min(Math.max(0, progress.currentIndex), items.length - 1)
  const number = String(items[index]?.seqNo ?? index + 1)
  return `当前路书格 ${number.padStart(2, '0')}，按大里程自动翻页。`
}
