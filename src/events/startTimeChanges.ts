import { timeOf } from '@/ui/texts/localTime'
import type { StageTask } from './stageTasks'

// Organisers move start times at short notice, and the app says what has changed.

/** @public */
export const START_TIME_POLL_WINDOW_MS = 30 * 60_000
const POLL_AFTER_START_MS = 5 * 60_000

export interface StartTimeChange {
  stageId: string
  stageLabel: string
  /** The planned start that the user knows. */
  from: string
  to: string
}

/** The planned start of a user who waits for one: a fixed start that is still ahead of them. */
const awaitedStart = ({ schedule, assignment, myProgress }: StageTask): string | null =>
  schedule.startMode === 'fixed' && myProgress.trackStatus === 'none' ? (assignment?.plannedStartTime ?? null) : null

/**
 * Whether a start is so near that it is worth asking for. The app's own pages ask each minute anyway; this is for whoever
 * asks for start times without a page.
 * @public
 */
export const shouldPollStartTimes = (tasks: readonly StageTask[], now: number): boolean =>
  tasks.some((task) => {
    const planned = timeOf(awaitedStart(task))
    return planned !== null && planned - now <= START_TIME_POLL_WINDOW_MS && now - planned <= POLL_AFTER_START_MS
  })

/**
 * The notices of an event after its tasks were loaded anew. A start that moves again keeps the time that the user saw
 * first; one that moves back to it needs no notice any more.
 */
export function detectStartTimeChanges(
  previousTasks: readonly StageTask[] | null | undefined,
  tasks: readonly StageTask[],
  previousNotices: readonly StartTimeChange[] = [],
): StartTimeChange[] {
  const known = new Map(previousTasks?.map(({ stage, assignment }) => [stage.id, assignment?.plannedStartTime]))
  for (const { stageId, from } of previousNotices) known.set(stageId, from)

  return tasks.flatMap((task) => {
    const { id: stageId, stageCode, stageName } = task.stage
    const from = known.get(stageId)
    const to = awaitedStart(task)
    const before = timeOf(from)
    const after = timeOf(to)
    if (!from || !to || before === null || after === null || before === after) return []
    return [{ stageId, stageLabel: stageCode || stageName, from, to }]
  })
}
