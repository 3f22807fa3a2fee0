/*
 * Checks that an arranged rerun replaces both the rolling window and the assigned start, except in
 * a demo event.
 */
import { expect, test } from 'vitest'
import { plannedStartOf } from './plannedStart'
import type { StageTask } from './stageTasks'

const EIGHT = '2026-07-05T08:00:00+08:00'
const TEN = '2026-07-05T10:00:00+08:00'

test('another run starts when the organiser has arranged it, a demo event by its own schedule', () => {
  const task = (isDemo: boolean) =>
    ({
      event: { isDemo },
      schedule: { startTime: EIGHT, startMode: 'rolling_window' },
      assignment: { plannedStartTime: EIGHT },
      myProgress: { trackStatus: 'completed', rerunFrom: TEN },
    }) as StageTask
  // toEqual leaves no room for EIGHT: the rerun must win over the assignment and the schedule
  // alike.
  expect(plannedStartOf(task(false))).toEqual({ startMode: 'fixed', ownStartTime: TEN, plannedStartTime: TEN })
  expect(plannedStartOf(task(true))).toMatchObject({ startMode: 'rolling_window' })
})
