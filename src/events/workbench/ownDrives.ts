import { fieldsOf, ofTable, oneOf } from '@/server/readers'
import { EMPTY_STAGE_PROGRESS, type StageProgress, type StageTask } from '../stageTasks'

// What this phone knows of its user's drives before the server does. For the server a stage runs from the check on, until
// the last point and the finish have arrived, which can take hours.

const CORRECTIONS = {
  /** Nobody has started: all is as before, the arrangement of another run included. */
  checked: (sent: StageProgress, known?: StageProgress): StageProgress => {
    if (sent.trackStatus !== 'running') return sent
    const before = known && known.trackStatus !== 'running' ? known : EMPTY_STAGE_PROGRESS
    return { ...before, rerunFrom: sent.rerunFrom ?? before.rerunFrom }
  },
  /**
   * An end that the server tells of was an earlier drive's. The arrangement of another run, which it tells no more once
   * that runs, still opens a finished stage.
   */
  started: (sent: StageProgress, known?: StageProgress): StageProgress => ({
    ...(sent.trackStatus === 'completed' ? { ...EMPTY_STAGE_PROGRESS, trackStatus: 'running' as const } : sent),
    rerunFrom: sent.rerunFrom ?? known?.rerunFrom ?? null,
  }),
  finished: (sent: StageProgress): StageProgress =>
    sent.trackStatus === 'completed' ? sent : { ...EMPTY_STAGE_PROGRESS, trackStatus: 'completed' },
}

export type OwnDrive = keyof typeof CORRECTIONS
/** By the stage's id. */
export type OwnDrives = Record<string, OwnDrive>

export const readOwnDrives = (stored: unknown): OwnDrives =>
  Object.fromEntries(
    Object.entries(fieldsOf(stored)).flatMap(([stageId, value]) => {
      const drive = oneOf(value, Object.keys(CORRECTIONS) as OwnDrive[], null)
      return drive ? [[stageId, drive]] : []
    }),
  )

/** The stages as the server has sent them, corrected by `ownDrives`. `known` is the list before that. */
export const withOwnDrives = (sent: StageTask[], ownDrives: OwnDrives, known: StageTask[] = []): StageTask[] =>
  sent.map((task) => {
    const drive = ofTable(ownDrives, task.stage.id)
    const before = known.find(({ stage }) => stage.id === task.stage.id)
    return drive ? { ...task, myProgress: CORRECTIONS[drive](task.myProgress, before?.myProgress) } : task
  })

/** Whether the user is on the stage, with this phone or another one, as far as is known. */
export const isUnderWay = ({ stage, myProgress }: StageTask, ownDrives: OwnDrives): boolean =>
  ofTable(ownDrives, stage.id) === 'started' || myProgress.trackStatus === 'running'

/**
 * Leaves out the drives whose end the server has. Not a check, which may be that of the next run; nor a finish that is
 * still on its way, as those of the `owed` stages are: then the server tells of an earlier drive.
 */
export function withoutKnown(ownDrives: OwnDrives, tasks: readonly StageTask[], owed: readonly string[]): OwnDrives {
  const isKnown = (id: string) =>
    tasks.some(({ stage, myProgress }) => stage.id === id && myProgress.trackStatus === 'completed')
  const isLater = (id: string, drive: OwnDrive) => drive === 'checked' || (drive === 'finished' && owed.includes(id))
  return Object.fromEntries(
    Object.entries(ownDrives).filter(([stageId, drive]) => isLater(stageId, drive) || !isKnown(stageId)),
  )
}

/** A finish that the server has refused for good is no longer on its way: then the stage is open, as the server says. */
export const stillToBeHeard = (ownDrives: OwnDrives, owed: readonly string[]): OwnDrives =>
  Object.fromEntries(
    Object.entries(ownDrives).filter(([stageId, drive]) => drive !== 'finished' || owed.includes(stageId)),
  )
