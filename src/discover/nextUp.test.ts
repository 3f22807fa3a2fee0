/*
 * Checks which stage of an event is offered next and how its start is put into words. `at` and
 * `iso` turn a short day and hour of May 2026 into a moment, and `task` builds a stage from the
 * few options that a case cares about. Each call of `buildNextUp` is made for 10:00 on 2 May, so
 * read the times in those cases against that hour. The text helpers are called directly, with
 * moments of their own.
 */
import { expect, test } from 'vitest'
import type { StageTask } from '@/events/stageTasks'
import { formatCountdownShort, greetingFor, todayLabel } from './home/homeTexts'
import { buildNextUp, describeNextStart } from './nextUp'

/** In Beijing. */
const at = (text: string) => Date.parse(`2026-05-${text}:00+08:00`)
/**
 * The same moment as UTC text, the form in which the tasks carry their times: `01T08:00` becomes
 * `2026-05-01T00:00:00.000Z`.
 */
const iso = (text: string) => new Date(at(text)).toISOString()

/**
 * What a case may change about a stage. With nothing given it is published, not done, has a fixed
 * start and no assignment, and its server clock agrees with the phone's.
 */
interface Stage {
  done?: boolean
  status?: string
  /**
   * Opens a completed stage once more, from this time on.
   */
  rerun?: string
  mode?: string
  /**
   * Left out, there is no assignment at all; null gives an assignment without a time.
   */
  starts?: string | null
  demo?: boolean
  /**
   * Milliseconds added to the phone's time to get the server's; 60_000 puts the server a minute
   * ahead.
   */
  offset?: number
  code?: string
  /** When its window closes. */
  closes?: string
}

/**
 * A window always opened on 1 May at 08:00, a day before the tests look, so its end alone decides
 * whether it is still open. Without `closes` both ends are null.
 */
const windowOf = ({ closes }: Stage) => ({
  rollingWindowFrom: closes ? iso('01T08:00') : null,
  rollingWindowTo: closes ? iso(closes) : null,
})

/**
 * The scheduled start is 3 May, 08:00, so a plain stage is still to come at the tests' hour. The
 * object holds just a part of a `StageTask` and is cast: if the tested code begins to read another
 * field, add it here, because the compiler won't tell.
 */
const task = (no: number, stage: Stage = {}) =>
  ({
    event: { id: 'event', name: '', isDemo: stage.demo ?? false },
    stage: {
      id: `stage-${no}`,
      stageNo: no,
      stageCode: stage.code ?? `SS${no}`,
      stageName: '',
      status: stage.status ?? 'published',
    },
    schedule: { startMode: stage.mode ?? 'fixed', startTime: iso('03T08:00'), ...windowOf(stage) },
    assignment: stage.starts === undefined ? null : { plannedStartTime: stage.starts && iso(stage.starts) },
    clockOffsetMs: stage.offset ?? 0,
    myProgress: {
      trackStatus: stage.done ? 'completed' : 'none',
      rerunFrom: stage.rerun ? iso(stage.rerun) : null,
    },
  }) as unknown as StageTask

// `toMatchObject` compares just the fields that a case names. The countdowns are counted from
// 10:00: a rerun at 12:00 gives two hours, an assigned start at 10:30 gives 30 minutes, and 29
// once the server's clock already shows 10:01.
test.each<[string, StageTask[], object]>([
  [
    "the first stage that isn't done",
    [task(1, { done: true }), task(2)],
    { kind: 'next', stageId: 'stage-2', done: 1 },
  ],
  ['one that the organiser closed is skipped', [task(1, { status: 'finished' }), task(2)], { stageId: 'stage-2' }],
  [
    'closed, but to be run again: fixed, at that time',
    [task(1, { done: true, status: 'finished', rerun: '02T12:00', mode: 'rolling' })],
    { kind: 'rerun', startLine: '12:00 发车', startModeLabel: '固定发车', countdownMs: 2 * 3_600_000 },
  ],
  [
    'a demo is run again by its own schedule',
    [task(1, { done: true, rerun: '02T12:00', mode: 'rolling', demo: true })],
    { kind: 'rerun', startLine: '到点自行出发', startModeLabel: '滚动发车', countdownMs: null },
  ],
  ['nothing left, not all driven', [task(1, { done: true }), task(2, { status: 'cancelled' })], { kind: 'closed' }],
  ['all driven', [task(1, { done: true })], { kind: 'all_done', stageId: null }],
  ['an assigned start goes before the schedule', [task(1, { starts: '02T10:30' })], { countdownMs: 30 * 60_000 }],
  ["counted by the server's clock", [task(1, { starts: '02T10:30', offset: 60_000 })], { countdownMs: 29 * 60_000 }],
  ['a stage without a code', [task(7, { code: ' ' })], { stageCode: 'SS7' }],
])('what comes next: %s', (_, tasks, expected) => {
  expect(buildNextUp({ tasks, runningStageId: null, now: at('02T10:00') })).toMatchObject(expected)
})

/**
 * Twelve and a quarter hours late, which counts as missed. The case below that is five hours late
 * on the same day doesn't.
 */
const MISSED = task(1, { starts: '01T21:45' })
/**
 * Closed one minute before the tests' hour; the case with an open window closes one minute after
 * it.
 */
const CLOSED = task(2, { mode: 'rolling_window', closes: '02T09:59' })

// A missed stage is passed over, not dropped: when all that is left was missed, the first of them
// comes back. A stage with a rerun time never counts as missed, so the one from yesterday still
// goes before stage 3.
test.each<[string, StageTask[], string | null]>([
  ['a start of yesterday', [MISSED, task(3)], 'stage-3'],
  ['a closed window', [CLOSED, task(3)], 'stage-3'],
  ['a start that is five hours late', [task(1, { starts: '02T05:00' }), task(3)], 'stage-1'],
  ['an open window', [task(2, { mode: 'rolling_window', closes: '02T10:01' }), task(3)], 'stage-2'],
  ['nothing else to come', [MISSED, CLOSED, task(3, { done: true })], 'stage-1'],
  ['another run that was to begin yesterday', [task(1, { done: true, rerun: '01T12:00' }), task(3)], 'stage-1'],
])('a stage that was missed makes way for what is still to come: %s', (_, tasks, stageId) => {
  expect(buildNextUp({ tasks, runningStageId: null, now: at('02T10:00') })).toMatchObject({ stageId })
})

test('a missed stage that was checked all the same is next, and one that another phone drives isn’t', () => {
  const now = at('02T10:00')
  const tasks = [MISSED, task(3)]
  const next = (input: object) => buildNextUp({ tasks, runningStageId: null, now, ...input })
  expect(next({ awaitedStageId: 'stage-1' })).toMatchObject({ kind: 'next', stageId: 'stage-1' })
  expect(next({ leftStageId: 'stage-3' })).toMatchObject({ stageId: 'stage-1', segments: ['next', 'todo'] })
  expect(next({ tasks: [task(3)], leftStageId: 'stage-3' })).toBeNull()
})

// Stage 3 could be driven too, but the running stage 4 takes the `next` segment. Stage 2 was
// closed undriven and so shows as `missed`.
test('the stage that runs on this phone comes before all others', () => {
  const tasks = [task(1, { done: true }), task(2, { status: 'finished' }), task(3), task(4)]
  expect(buildNextUp({ tasks, runningStageId: 'stage-4', now: at('02T10:00') })).toMatchObject({
    kind: 'running',
    startLine: '执行中',
    segments: ['done', 'missed', 'todo', 'next'],
  })
})

// Having been checked here counts just as long as the stage can still be driven. Otherwise the
// choice falls back to stage 1, the first open one.
test.each([
  ['waits for its start', task(2), 'stage-2'],
  ["was driven by the co-driver's phone meanwhile", task(2, { done: true }), 'stage-1'],
  ['was called off since', task(2, { status: 'cancelled' }), 'stage-1'],
])('a stage that was checked on this phone and %s', (_, checked, stageId) => {
  const tasks = [task(1), checked]
  expect(buildNextUp({ tasks, runningStageId: null, awaitedStageId: 'stage-2', now: at('02T10:00') })).toMatchObject({
    kind: 'next',
    stageId,
  })
})

// From 23:50 to 00:30 is just forty minutes, but the day changes in Beijing, so the text has a
// date and no remaining time. A start that has gone by keeps its hour without a remainder.
test.each([
  ['fixed', '02T13:05', '02T10:00', '13:05 发车 · 还有 3 小时 5 分'],
  ['fixed', '03T00:30', '02T23:50', '5/3 00:30 发车'],
  ['fixed', '02T09:00', '02T10:00', '09:00 发车'],
  ['fixed', null, '02T10:00', null],
  ['rolling', '02T11:00', '02T10:00', '11:00 起到点自行出发'],
  ['rolling_window', '03T08:00', '02T10:00', '5/3 08:00 起到点自行出发'],
  ['rolling', '02T09:00', '02T10:00', '到点自行出发'],
])('a %s start at %s, seen at %s: %s', (startMode, start, now, expected) => {
  const time = start && iso(start)
  // Puts the time into the field that the start mode reads and leaves the other null.
  const times = startMode === 'fixed' ? [time, null] : [null, time]
  const [plannedStartTime, rollingWindowFrom] = times
  expect(describeNextStart({ startMode, plannedStartTime, rollingWindowFrom, now: at(now) })).toBe(expected)
})

// A negative remainder shows as zero. Below an hour the text has minutes and seconds, from an hour
// on hours and minutes, so `1:00` is one hour. Ten past midnight on 3 May in Beijing is still 2
// May in UTC, so the label fails if it is made from the UTC day.
test('countdown, greeting and date', () => {
  expect([-1, 3_599_999, 3_600_000].map(formatCountdownShort)).toEqual(['0:00', '59:59', '1:00'])
  const hours = ['04:59', '05:00', '11:00', '13:00', '18:00']
  const greetings = ['夜深了', '早上好', '中午好', '下午好', '晚上好']
  expect(hours.map((hour) => greetingFor(at(`02T${hour}`)))).toEqual(greetings)
  expect(todayLabel(at('03T00:10'))).toBe('5 月 3 日 · 周日')
})
