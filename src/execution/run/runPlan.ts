import { mayStart, type StagePlan } from '@/events/mayStart'
import { plannedStartOf } from '@/events/plannedStart'
import { buildStartBadge, formatStartSeenFrom, resolveStartPhase } from '@/events/startSchedule'
import { describeLockedGate } from '@/events/timeGates'

// What the organiser's latest plan means to a driver who is in the roadbook already. Some go there long before their
// start, and the phone does by itself at a start that was moved or called off while it had no network.

/** `now` is the phone's clock. */
export function runPlanAt(plan: StagePlan, hasLeft: boolean | null, now: number) {
  const { task } = plan
  const { startMode, ownStartTime: plannedStartTime } = plannedStartOf(task)
  const time = { plannedStartTime, now: now + (task?.clockOffsetMs ?? 0) }
  const badge = buildStartBadge({ startMode, ...time })
  const startsAt = formatStartSeenFrom(new Date(time.now).toISOString(), plannedStartTime)
  return {
    start: mayStart(plan, now),
    /** Until a fixed start, and negative after it; null for any other. */
    untilStartMs: badge && (resolveStartPhase(time)?.remainingMs ?? null),
    /** The same in words, and when the start is. */
    countdown: badge && { title: badge.text, text: `我的发车 ${startsAt}` },
    /** The car has left the start behind; null while nobody can say. */
    hasLeft,
  }
}

export type RunPlan = ReturnType<typeof runPlanAt>

/** A start that is moved under a car on its way is nothing to it any more. */
export const isStartAhead = ({ untilStartMs, hasLeft }: RunPlan): boolean =>
  untilStartMs !== null && untilStartMs > 0 && hasLeft !== true

/** The car stands at its fixed start, or has yet to come there. */
const isAtStart = (plan: RunPlan): boolean =>
  isStartAhead(plan) || (plan.untilStartMs !== null && plan.hasLeft === false)

/** Why the stage doesn't start now, or won't take place. Once the car has left, only the latter matters. */
export function describeObstacle(plan: RunPlan) {
  const { calledOff, gate } = plan.start
  if (calledOff && (calledOff.isCancelled || isAtStart(plan))) {
    return { tone: 'danger' as const, title: calledOff.reason, text: '不跑了，从路书菜单提前结束' }
  }
  if (!gate.locked || !isAtStart(plan)) return null
  const opens = gate.remainingMs === null ? null : describeLockedGate(gate, '开始赛事')
  const starts = isStartAhead(plan) ? plan.countdown?.text : null
  return { tone: 'warn' as const, title: gate.message, text: [opens, starts].filter(Boolean).join(' · ') || null }
}
