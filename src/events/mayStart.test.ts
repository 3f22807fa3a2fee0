/*
 * Holds the rule for starting a stage against a table of situations, with the clock standing still
 * at NOW. Each row gives a stage in minutes from that moment, `task` turns it into a stored one
 * through storedTask, and mayStart gets it together with what is known of its event. The rows also
 * settle which reason wins when several apply at once.
 */
import { expect, test } from 'vitest'
import { mayStart, type StagePlan } from './mayStart'
import { type StageTask, storedTask } from './stageTasks'

const NOW = Date.parse('2026-07-05T08:00:00Z')
/**
 * Negative minutes lie before NOW: at(-60) is 07:00Z, at(5) is 08:05Z.
 */
const at = (minutes: number) => new Date(NOW + minutes * 60_000).toISOString()

interface Stage {
  status?: string
  rerunFrom?: string
  trackStatus?: string
  /** When the gate opens; null while nobody knows. */
  opensAt?: string | null
  /** Of the server's clock to the phone's, in minutes. */
  offset?: number
  startTime?: string
  windowTo?: string
}

/**
 * What is left of a Stage after the named parts, `rerunFrom` and `trackStatus`, becomes the crew's
 * progress. A `windowTo` alone makes the schedule a rolling window. An `opensAt` of null still
 * makes a gate, since just undefined leaves it out.
 */
const task = ({
  status = 'published',
  opensAt,
  offset = 0,
  startTime = at(5),
  windowTo,
  ...progress
}: Stage): StageTask =>
  storedTask({
    stage: { id: 'stage', status },
    schedule: { startTime, startMode: windowTo ? 'rolling_window' : 'fixed', rollingWindowTo: windowTo },
    timeGates: opensAt === undefined ? {} : { 'stage.start': gate(opensAt) },
    clockOffsetMs: offset * 60_000,
    myProgress: progress,
  })

/**
 * `allowed` stays false even where `opensAt` has passed, so the row whose gate was to open a
 * minute ago shows that the time decides, not this flag.
 */
const gate = (opensAt: string | null) => ({
  allowed: false,
  reason: opensAt ? 'not_yet_open' : 'closed_by_organizer',
  opensAt,
  message: '沙尘暴，暂停发车。',
})

const OPEN = { isOpen: true }
const gone = (reason: string) => ({ isOpen: false, calledOff: { reason, isCancelled: true } })
const shut = (reason: string) => ({ isOpen: false, calledOff: { reason, isCancelled: false } })
const locked = (remainingMs: number | null) => ({ isOpen: false, calledOff: null, gate: { locked: true, remainingMs } })

test.each<[string, Stage | null, Omit<StagePlan, 'task'>, object]>([
  ['a stage that is out', {}, {}, OPEN],
  ['one that the phone has only the roadbook of', null, {}, OPEN],
  ['hours after its start', { startTime: at(-600) }, {}, OPEN],
  ['after its window', { windowTo: at(-60) }, {}, OPEN],
  ['the gate is shut', { opensAt: null }, {}, locked(null)],
  ['the gate opens in a minute', { opensAt: at(1) }, {}, locked(60_000)],
  ['the gate opens in a minute, on a phone that is slow', { opensAt: at(1), offset: 2 }, {}, OPEN],
  ['the gate was to open a minute ago', { opensAt: at(-1) }, {}, OPEN],
  ['it is cancelled', { status: 'cancelled' }, {}, gone('赛段已取消')],
  ['it is cancelled after another run was arranged', { status: 'cancelled', rerunFrom: at(9) }, {}, gone('赛段已取消')],
  ['it is withdrawn', null, { isWithdrawn: true }, gone('组织方已撤下这个赛段')],
  ['its event is cancelled', {}, { blockedBy: 'cancelled' }, gone('活动已取消')],
  ['its event is cancelled, the gate shut', { opensAt: null }, { blockedBy: 'cancelled' }, gone('活动已取消')],
  ['its event is a draft', {}, { blockedBy: 'draft' }, shut('活动未发布')],
  ['it is cancelled in a draft', { status: 'cancelled' }, { blockedBy: 'draft' }, gone('赛段已取消')],
  ['it is finished', { status: 'finished' }, {}, shut('赛段已结束，不能再开赛')],
  ['it is finished, with another run for the crew', { status: 'finished', rerunFrom: at(9) }, {}, OPEN],
  ['that run, with the gate shut', { status: 'finished', rerunFrom: at(9), opensAt: null }, {}, locked(null)],
])('whether a stage may start: %s', (_, stage, rest, expected) => {
  // toMatchObject compares the named fields alone, so OPEN asks nothing about the gate's details.
  expect(mayStart({ task: stage && task(stage), ...rest }, NOW)).toMatchObject(expected)
})
