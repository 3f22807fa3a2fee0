/*
 * Checks at which moments a waiting user must hear of a moved start, and which start counts when
 * another run is arranged. Both tests build a partial task around TEN, and the table asks
 * mayStartMove at four moments before, within and after a window of 40 minutes.
 */
import { expect, test } from 'vitest'
import { mayStartMove } from './mayStartMove'
import { plannedStartOf } from './plannedStart'
import type { StageProgress, StageSchedule, StageTask } from './stageTasks'

const MINUTE_MS = 60_000
/**
 * Months count from 0, so 6 is July; 02:00 UTC is 10:00 at UTC+8.
 */
const TEN = Date.UTC(2026, 6, 5, 2)
const at = (minutes: number) => new Date(TEN + minutes * MINUTE_MS).toISOString()

function task(schedule: Partial<StageSchedule>, progress: Partial<StageProgress> = {}, isDemo = false): StageTask {
  return {
    event: { isDemo },
    stage: { id: 'stage-1' },
    schedule: { startTime: at(-60), startMode: 'fixed', ...schedule },
    assignment: { plannedStartTime: at(-60) },
    myProgress: { trackStatus: 'none', rerunFrom: null, ...progress },
  } as StageTask
}

const WINDOW = { startMode: 'rolling_window', rollingWindowFrom: at(0), rollingWindowTo: at(40) } as const
const RERUN = { trackStatus: 'completed', rerunFrom: at(0) } as const

test('another run starts when the organiser has arranged it, a demo event by its own schedule', () => {
  const rerun = { startMode: 'fixed', ownStartTime: at(0), plannedStartTime: at(0) }
  expect(plannedStartOf(task(WINDOW, RERUN))).toEqual(rerun)
  expect(plannedStartOf(task(WINDOW, RERUN, true))).toMatchObject({ startMode: 'rolling_window' })
})

test.each([
  ['a window', task(WINDOW), [false, true, true, false]],
  ['a window that was driven in', task(WINDOW, { trackStatus: 'completed' }), [false, false, false, false]],
  ['another run', task({}, RERUN), [false, true, false, false]],
  ['a start that is long past', task({}), [false, false, false, false]],
])('who waits for %s is told when it moves', (_, stage, expected) => {
  // The window runs from minute 0 to 40. Minute 44 is 4 after its end and within AFTER_END_MS, 46
  // is 6 after and too late. Another run begins and ends at 0, so 44 is already too late for it.
  expect([-31, -30, 44, 46].map((minutes) => mayStartMove(stage, TEN + minutes * MINUTE_MS))).toEqual(expected)
})
