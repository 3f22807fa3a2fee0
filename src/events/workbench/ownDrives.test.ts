/*
 * Checks that the start of another run holds while the server already calls the stage running: a
 * rerun time that the server sends wins, and without one the time in the earlier list stays.
 */
import { expect, test } from 'vitest'
import { plannedStartOf } from '../plannedStart'
import { EMPTY_STAGE_PROGRESS, type StageProgress, type StageTask } from '../stageTasks'
import { withOwnDrives } from './ownDrives'

const AT_NINE = '2026-07-05T01:00:00Z'
const AT_THREE = '2026-07-05T07:00:00Z'
const AT_FOUR = '2026-07-05T08:00:00Z'

const stage = (progress: Partial<StageProgress>) => [
  {
    event: { isDemo: false },
    stage: { id: 'ss1' },
    schedule: { startMode: 'fixed' },
    assignment: { plannedStartTime: AT_NINE },
    myProgress: { ...EMPTY_STAGE_PROGRESS, ...progress },
  } as StageTask,
]

test.each([
  { drive: 'checked', says: null, start: AT_THREE },
  { drive: 'checked', says: AT_FOUR, start: AT_FOUR },
  { drive: 'started', says: null, start: AT_THREE },
  { drive: 'started', says: AT_FOUR, start: AT_FOUR },
] as const)('another run that is $drive here, with the server at $says, starts at $start', ({ drive, says, start }) => {
  const known = stage({ trackStatus: 'completed', completedElapsedS: 5000, rerunFrom: AT_THREE })
  // For `checked` the completed progress of `known` comes back, for `started` this running one
  // stays; either way a null `rerunFrom` is filled from `known`.
  const sent = stage({ trackStatus: 'running', rerunFrom: says })
  const [task] = withOwnDrives(sent, { ss1: drive }, known)
  expect(task && plannedStartOf(task).ownStartTime).toBe(start)
})
