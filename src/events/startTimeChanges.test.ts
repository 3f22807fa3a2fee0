/*
 * Checks which notices remain after the tasks were loaded again, and how near a start must be for
 * polling. The helper `stage` builds a task from a start time and a few switches, and `moved`
 * builds the notice expected for it. All of them share one stage id, so old tasks, new tasks and
 * notices always meet in the comparison.
 */
import { expect, test } from 'vitest'
import { EMPTY_STAGE_PROGRESS, type StageProgress, type StageTask, type StartMode } from './stageTasks'
import { detectStartTimeChanges, type StartTimeChange, shouldPollStartTimes } from './startTimeChanges'

const EIGHT = '2026-07-05T08:00:00+08:00'
/**
 * The same instant as `EIGHT`; comparing the texts instead of the times would report a move.
 */
const EIGHT_IN_UTC = '2026-07-05T00:00:00Z'
const NINE = '2026-07-05T09:00:00+08:00'
const TEN = '2026-07-05T10:00:00+08:00'

interface Shape {
  startMode?: StartMode
  trackStatus?: StageProgress['trackStatus']
  assigned?: boolean
}

/**
 * The cast hides fields that are left out, so code that begins to read another one gets undefined
 * here without a type error. The empty `stageCode` makes the label fall back to `stageName`.
 */
const stage = (
  plannedStartTime: string | null,
  { startMode = 'fixed', trackStatus = 'none', assigned = true }: Shape = {},
) =>
  ({
    stage: { id: 'ss1', stageCode: '', stageName: '雅丹北环' },
    schedule: { startMode },
    assignment: assigned ? { plannedStartTime, status: 'assigned' } : null,
    myProgress: { ...EMPTY_STAGE_PROGRESS, trackStatus },
  }) as StageTask

const moved = (from: string, to: string): StartTimeChange => ({ stageId: 'ss1', stageLabel: '雅丹北环', from, to })

// The last two columns are the notices before and after. An old notice outranks the previous tasks
// as the known time, so a second move reads 8 to 10, not 9 to 10.
test.each<[string, StageTask[] | null, StageTask, StartTimeChange[], StartTimeChange[]]>([
  ['first load', null, stage(NINE), [], []],
  ['moved', [stage(EIGHT)], stage(NINE), [], [moved(EIGHT, NINE)]],
  ['the same instant in another notation', [stage(EIGHT)], stage(EIGHT_IN_UTC), [], []],
  ['unchanged since the notice', [stage(NINE)], stage(NINE), [moved(EIGHT, NINE)], [moved(EIGHT, NINE)]],
  ['moved twice', [stage(NINE)], stage(TEN), [moved(EIGHT, NINE)], [moved(EIGHT, TEN)]],
  ['moved back', [stage(NINE)], stage(EIGHT_IN_UTC), [moved(EIGHT, NINE)], []],
  ['dismissed', [stage(NINE)], stage(NINE), [], []],
  ['started', [stage(NINE)], stage(NINE, { trackStatus: 'running' }), [moved(EIGHT, NINE)], []],
  ['now rolling', [stage(EIGHT)], stage(NINE, { startMode: 'rolling' }), [], []],
])('notices of a start time: %s', (_, before, after, notices, expected) => {
  expect(detectStartTimeChanges(before, [after], notices)).toEqual(expected)
})

// Negative numbers lie before the start. Both ends count: 30 minutes ahead and 5 minutes past
// still poll.
test.each<[number, boolean, Shape?]>([
  [-30 * 60_000 - 1, false],
  [-30 * 60_000, true],
  [5 * 60_000, true],
  [5 * 60_000 + 1, false],
  [0, false, { startMode: 'rolling' }],
  [0, false, { assigned: false }],
  [0, false, { trackStatus: 'completed' }],
])('start times are asked for %d ms after the start: %s', (sinceStart, polls, shape) => {
  // The first task has no time, which must not keep the second from being found.
  expect(shouldPollStartTimes([stage(null), stage(EIGHT, shape)], Date.parse(EIGHT) + sinceStart)).toBe(polls)
})
