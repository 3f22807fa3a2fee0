/*
 * Checks what a driver in the roadbook is told about their start, and when a car counts as having
 * left it. The first table sends each case through `tell`, which builds a task, runs `runPlanAt`
 * at a fixed `NOW` and reduces the result to a title and a text, or null for no notice. The second
 * places a car north of the start box and asks `hasLeftStart`, whose answer is the `hasLeft` that
 * the first table sets by hand.
 */
import { expect, test } from 'vitest'
import type { StagePlan } from '@/events/mayStart'
import { storedTask } from '@/events/stageTasks'
import { box } from '../../../test/roadbookBoxes'
import { hasLeftStart } from '../roadbook/startZone'
import { describeObstacle, isStartAhead, runPlanAt } from './runPlan'

// Without a zone a time text is local time, so these hold on any machine.
const NOW = Date.parse('2026-07-05T08:00:00')
const SHUT = { allowed: false, reason: 'closed_by_organizer', opensAt: null, message: '沙尘暴，暂停发车。' }
const MENU = '不跑了，从路书菜单提前结束'

interface Seen {
  start?: string
  mode?: string
  status?: string
  isShut?: boolean
  plan?: Partial<StagePlan>
  hasLeft?: boolean | null
}

/**
 * With nothing set, the start is fixed and 12 minutes after `NOW`, and nobody can say whether the
 * car has left.
 */
function tell({ start = '2026-07-05T08:12:00', mode, status, isShut, plan = {}, hasLeft = null }: Seen) {
  const task = storedTask({
    stage: { status },
    schedule: { startMode: mode ?? 'fixed' },
    assignment: { plannedStartTime: start },
    timeGates: isShut ? { 'stage.start': SHUT } : {},
  })
  const run = runPlanAt({ task, ...plan }, hasLeft, NOW)
  // An obstacle outranks the countdown, so a shut gate before the start shows its own message as
  // the title and the start time only in the text.
  const notice = describeObstacle(run) ?? (isStartAhead(run) ? run.countdown : null)
  return notice && [notice.title, notice.text]
}

/**
 * Ten minutes before `NOW`: `untilStartMs` is negative, so only `hasLeft: false` still keeps the
 * car at its start.
 */
const PAST = '2026-07-05T07:50:00'

test.each<[string, Seen, (string | null)[] | null]>([
  ['before the start', {}, ['距发车 12 分钟', '我的发车 08:12:00']],
  ['it was put off by a day', { start: '2026-07-06T08:00:00' }, ['距发车 24 小时', '我的发车 2026-07-06 08:00:00']],
  ['the gate is shut', { isShut: true }, ['沙尘暴，暂停发车。', '我的发车 08:12:00']],
  ['the stage is cancelled', { status: 'cancelled' }, ['赛段已取消', MENU]],
  ['the stage is finished', { status: 'finished' }, ['赛段已结束，不能再开赛', MENU]],
  ['the event is a draft again', { plan: { blockedBy: 'draft' } }, ['活动未发布', MENU]],
  ['after the start', { start: PAST }, null],
  ['at the line after the start', { start: PAST, hasLeft: false }, null],
  [
    'still at the line when the gate is shut',
    { start: PAST, hasLeft: false, isShut: true },
    ['沙尘暴，暂停发车。', null],
  ],
  ['on the way, the gate shut', { start: PAST, hasLeft: true, isShut: true }, null],
  ['on the way, the stage finished', { start: PAST, hasLeft: true, status: 'finished' }, null],
  ['on the way, the start put off', { hasLeft: true }, null],
  ['on the way, the stage withdrawn', { hasLeft: true, plan: { isWithdrawn: true } }, ['组织方已撤下这个赛段', MENU]],
  ['on the way, the event cancelled', { start: PAST, plan: { blockedBy: 'cancelled' } }, ['活动已取消', MENU]],
  ['a rolling start, the gate shut behind the car', { mode: 'rolling', isShut: true }, null],
])('in the roadbook, %s', (_, seen, expected) => {
  expect(tell(seen)).toEqual(expected)
})

/**
 * Degrees of latitude in a metre: 300 m come to about 0.0027°.
 */
const METRES_NORTH = 1 / 111_195
/**
 * The second box lies a whole degree north, far beyond the 900 m of the farthest fix.
 */
const ITEMS = [
  box({ id: 1, seqNo: 1, openrallyType: 'dss', matchRadiusM: 60, lat: 40, lng: 94 }),
  box({ id: 2, seqNo: 2, openrallyType: 'wpc', matchRadiusM: 60, lat: 41, lng: 94 }),
]

test.each([
  ['in the queue, before the line', 300, [], null],
  ['at the line', 20, ['1'], false],
  ['that waits beside the line that it has crossed', 300, ['1'], null],
  ['on the way', 900, ['1'], true],
  ['back at the line at the end of a round', 20, ['1', '2'], true],
  ['on the way after a restart', null, ['1', '2'], true],
  ['somewhere after a restart', null, ['1'], null],
])('a car %s has left its start: %s m from it, passed %s: %s', (_, metres, passed, expected) => {
  const fix = metres === null ? null : { lat: 40 + metres * METRES_NORTH, lng: 94 }
  expect(hasLeftStart(ITEMS, passed, fix)).toBe(expected)
})
