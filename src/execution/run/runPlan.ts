import { type MayStart, mayStart, type StagePlan } from '@/events/mayStart'
import { plannedStartOf } from '@/events/plannedStart'
import { buildStartBadge, formatStartSeenFrom, resolveStartPhase } from '@/events/startSchedule'
import { describeLockedGate } from '@/events/timeGates'

// What the organiser's latest plan means to a driver who is in the roadbook already. Some go there long before their
// start, and the phone does by itself at a start that was moved or called off while it had no network.

export interface RunPlan {
  start: MayStart
  /** Until a fixed start, and negative after it; null for any other. */
  untilStartMs: number | null
  /** The same in words, and when the start is. */
  countdown: PlanNotice | null
  /** The car has left the start behind; null while nobody can say. */
  hasLeft: boolean | null
}

export interface PlanNotice {
  title: string
  text: string | null
}

/** `now` is the phone's clock. */
export function runPlanAt(plan: StagePlan, hasLeft: boolean | null, now: number): RunPlan {
  const { task } = plan
  const start = mayStart(plan, now)
  const { startMode, ownStartTime: plannedStartTime } = task ? plannedStartOf(task) : NO_START
  const time = { plannedStartTime, now: now + (task?.clockOffsetMs ?? 0) }
  const badge = buildStartBadge({ startMode, ...time })
  if (!badge) return { start, untilStartMs: null, countdown: null, hasLeft }
  const startsAt = formatStartSeenFrom(new Date(time.now).toISOString(), plannedStartTime)
  const countdown = { title: badge.text, text: `我的发车 ${startsAt}` }
  return { start, untilStartMs: resolveStartPhase(time)?.remainingMs ?? null, countdown, hasLeft }
}

const NO_START = { startMode: 'fixed', ownStartTime: null } as const

/** A start that is moved under a car on its way is nothing to it any more. */
export const isStartAhead = ({ untilStartMs, hasLeft }: RunPlan): boolean =>
  untilStartMs !== null && untilStartMs > 0 && hasLeft !== true

/** The car stands at its fixed start, or has yet to come there. */
const isAtStart = (plan: RunPlan): boolean =>
  isStartAhead(plan) || (plan.untilStartMs !== null && plan.hasLeft === false)

/** Why the stage doesn't start now, or won't take place. Once the car has left, only the latter matters. */
export function describeObstacle(plan: RunPlan): (PlanNotice & { tone: 'warn' | 'danger' }) | null {
  const { calledOff, gate } = plan.start
  if (calledOff && (calledOff.isCancelled || isAtStart(plan))) {
    return { tone: 'danger', title: calledOff.reason, text: '不跑了，从路书菜单提前结束' }
  }
  if (!gate.locked || !isAtStart(plan)) return null
  const opens = gate.remainingMs === null ? null : describeLockedGate(gate, '开始赛事')
  const starts = isStartAhead(plan) ? plan.countdown?.text : null
  return { tone: 'warn', title: gate.message, text: [opens, starts].filter(Boolean).join(' · ') || null }
}
