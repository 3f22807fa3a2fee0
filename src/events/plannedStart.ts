import type { StageTask, StartMode } from './stageTasks'

interface PlannedStart {
  startMode: StartMode
  /** The user's own start time; null when there is none to count down to. */
  ownStartTime: string | null
  /** The user's own start time, else the schedule's. */
  plannedStartTime: string | null
}

/** When the organiser lets the user run the stage again. A demo event is run again at any time, by its schedule. */
const rerunOf = ({ event, myProgress }: StageTask): string | null => (event.isDemo ? null : myProgress.rerunFrom)

/** When and how the user starts the stage next. */
export function plannedStartOf(task: StageTask): PlannedStart {
  const rerun = rerunOf(task)
  const ownStartTime = rerun ?? (task.assignment?.plannedStartTime || null)
  return {
    startMode: rerun ? 'fixed' : task.schedule.startMode,
    ownStartTime,
    plannedStartTime: ownStartTime ?? (task.schedule.startTime || null),
  }
}
