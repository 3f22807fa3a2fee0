import { timeOf } from '@/ui/texts/localTime'
import { plannedStartOf } from './plannedStart'
import type { StageTask } from './stageTasks'
import { START_TIME_POLL_WINDOW_MS, shouldPollStartTimes } from './startTimeChanges'

/** A window that has closed may be opened for longer. */
const AFTER_END_MS = 5 * 60_000

/** Between which times the user may start: a window, or the moment of another run. */
function awaitedStart(task: StageTask): [string | null, string | null] {
  const { schedule, myProgress } = task
  const { startMode, ownStartTime } = plannedStartOf(task)
  if (startMode === 'fixed') return myProgress?.rerunFrom ? [ownStartTime, ownStartTime] : [null, null]
  const isDone = myProgress?.trackStatus === 'completed' && !myProgress.rerunFrom
  return isDone ? [null, null] : [schedule.rollingWindowFrom, schedule.rollingWindowTo]
}

/** Whether the user waits for a start that the organiser may still move; `time` is the server's. */
export function mayStartMove(task: StageTask, time: number): boolean {
  const [from, to] = awaitedStart(task).map(timeOf)
  const isNear = from && to && from - time <= START_TIME_POLL_WINDOW_MS && time - to <= AFTER_END_MS
  return Boolean(isNear) || shouldPollStartTimes([task], time)
}
