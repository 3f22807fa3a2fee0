/*
 * Defines the hub's tabs and decides when its clock must tick fast.
 */
import { plannedStartOf } from '@/events/plannedStart'
import type { StageTask } from '@/events/stageTasks'
import { COUNTDOWN_VISIBLE_MS, resolveStartPhase } from '@/events/startSchedule'
import { resolveTimeGate } from '@/events/timeGates'
import { oneOf } from '@/server/readers'
import { serverTime } from './stageCard/cardTimes'

/**
 * `as const` keeps the keys as literals, from which HubTab is derived; a tab added here must also
 * get content in the hub's record.
 */
export const HUB_TABS = [
  { key: 'intro', label: '介绍' },
  { key: 'stages', label: '赛段' },
  { key: 'rules', label: '规则' },
  { key: 'results', label: '成绩' },
  { key: 'ranking', label: '排名' },
] as const

export type HubTab = (typeof HUB_TABS)[number]['key']

/**
 * The value comes from a link and can be anything; what isn't a known key becomes 'intro'.
 */
export const hubTabOf = (value: unknown): HubTab =>
  oneOf(
    value,
    HUB_TABS.map(({ key }) => key),
    'intro',
  )

/** Whether anything on the stages' cards counts down by the second. */
export const needsFastTick = (tasks: readonly StageTask[], now: number): boolean =>
  tasks.some((task) => {
    const { timeGates, clockOffsetMs } = task
    const { startMode, ownStartTime } = plannedStartOf(task)
    // Only a fixed start has a moment to count down to.
    const plannedStartTime = startMode === 'fixed' ? ownStartTime : null
    const phase = resolveStartPhase({ plannedStartTime, now: serverTime(task, now) })?.phase
    if (phase === 'countdown' || phase === 'urgent') return true
    return Object.values(timeGates).some((gate) => {
      // A gate that is locked without a known opening time has null here and needs no fast tick.
      const state = resolveTimeGate(gate, now, clockOffsetMs)
      return state.locked && state.remainingMs !== null && state.remainingMs <= COUNTDOWN_VISIBLE_MS
    })
  })
