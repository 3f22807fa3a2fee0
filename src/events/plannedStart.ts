import type { StageTask, StartMode } from './stageTasks'

interface PlannedStart {
  startMode: StartMode
  /** The user's own; null when there is none to count down to. */
  ownStartTime: string | null
  /** The same, else the schedule's. */
  plannedStartTime: string | null
}

/** Another run that the organiser has arranged. A demo event can be run again at any time, by the stage's own schedule. */
const rerunOf = ({ event, myProgress }: StageTask): string | null =>
  event.isDemo ? null : (myProgress?.rerunFrom ?? null)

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
