import { fieldsOf, ofTable, oneOf } from '@/server/readers'
import { EMPTY_STAGE_PROGRESS, type StageProgress, type StageTask } from '../stageTasks'

// What this phone knows of its user's drives before the server does. There a stage counts as running from the check on,
// until it has the last point and the finish, which can take hours.

const as = (trackStatus: StageProgress['trackStatus'], rerunFrom: string | null = null): StageProgress => ({
  ...EMPTY_STAGE_PROGRESS,
  trackStatus,
  rerunFrom,
})

const CORRECTIONS = {
  /** Nobody has started: the stage may be left, and its start may still be moved. */
  checked: (sent: StageProgress) => (sent.trackStatus === 'running' ? as('none', sent.rerunFrom) : sent),
  /** What the server tells of an end was an earlier drive's. */
  started: (sent: StageProgress) => (sent.trackStatus === 'completed' ? as('running', sent.rerunFrom) : sent),
  finished: (sent: StageProgress) => (sent.trackStatus === 'completed' ? sent : as('completed')),
}

export type OwnDrive = keyof typeof CORRECTIONS
/** By stage. */
export type OwnDrives = Record<string, OwnDrive>

export const readOwnDrives = (stored: unknown): OwnDrives =>
  Object.fromEntries(
    Object.entries(fieldsOf(stored)).flatMap(([stageId, value]) => {
      const drive = oneOf(value, Object.keys(CORRECTIONS) as OwnDrive[], null)
      return drive ? [[stageId, drive]] : []
    }),
  )

export const withOwnDrives = (tasks: StageTask[], ownDrives: OwnDrives): StageTask[] =>
  tasks.map((task) => {
    const drive = ofTable(ownDrives, task.stage.id)
    return drive ? { ...task, myProgress: CORRECTIONS[drive](task.myProgress) } : task
  })

/** Once the server has a drive with its end, it knows better. */
export function withoutKnown(ownDrives: OwnDrives, tasks: readonly StageTask[]): OwnDrives {
  const isKnown = (id: string) =>
    tasks.some(({ stage, myProgress }) => stage.id === id && myProgress.trackStatus === 'completed')
  return Object.fromEntries(Object.entries(ownDrives).filter(([stageId]) => !isKnown(stageId)))
}
