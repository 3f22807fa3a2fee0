import type { StageTask } from './stageTasks'

/** When the organiser lets the user run the stage again. A demo event is run again at any time, by its schedule. */
const rerunOf = ({ event, myProgress }: StageTask): string | null => (event.isDemo ? null : myProgress.rerunFrom)

/** When and how the user starts the stage next; null for one that the phone has only the roadbook of. */
export function plannedStartOf(task: StageTask | null) {
  const rerun = task && rerunOf(task)
  const ownStartTime = rerun ?? (task?.assignment?.plannedStartTime || null)
  return {
    startMode: rerun || !task ? ('fixed' as const) : task.schedule.startMode,
    /** The user's own start time; null when there is none to count down to. */
    ownStartTime,
    /** The user's own start time, else the schedule's. */
    plannedStartTime: ownStartTime ?? (task?.schedule.startTime || null),
  }
}
