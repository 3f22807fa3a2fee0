import type { StageTask } from './stageTasks'
import { eventBlockedReason, stageStartBlockedReason } from './statusLabels'
import { GATE_STAGE_START, resolveTimeGate } from './timeGates'

// Whether a stage may start, as its organiser has decided. What this user does with it, here or with another phone, is no
// matter of this rule, nor is the time: who comes late may start all the same.

/** What the phone has heard of a stage. */
export interface StagePlan {
  /** Null while the stage isn't known. */
  task: StageTask | null
  /** The status of its event, where that keeps all of its stages shut. */
  blockedBy?: string | null
  /** The server has listed the stage before, and lists it no more. */
  isWithdrawn?: boolean
}

export interface CalledOff {
  reason: string
  /** The stage won't take place at all. One that has ended has, and a car may still be on it. */
  isCancelled: boolean
}

export function whyCalledOff({ task, blockedBy, isWithdrawn = false }: StagePlan): CalledOff | null {
  const status = task?.stage.status
  const event = eventBlockedReason(blockedBy)
  const stage = stageStartBlockedReason(status)
  /** The organiser lets this crew run the finished stage again. */
  const isReopened = status === 'finished' && Boolean(task?.myProgress.rerunFrom)
  const reasons: [reason: string | null | false, isCancelled: boolean][] = [
    [blockedBy === 'cancelled' && event, true],
    [isWithdrawn && '组织方已撤下这个赛段', true],
    [status === 'cancelled' && stage, true],
    [event, false],
    [!isReopened && stage, false],
  ]
  for (const [reason, isCancelled] of reasons) if (reason) return { reason, isCancelled }
  return null
}

/** `now` is the phone's clock. */
export function mayStart(plan: StagePlan, now: number) {
  const calledOff = whyCalledOff(plan)
  const { timeGates, clockOffsetMs = 0 } = plan.task ?? {}
  /** It opens again, perhaps at a time that is known. Of a stage that is called off it says nothing. */
  const gate = resolveTimeGate(calledOff ? null : timeGates?.[GATE_STAGE_START], now, clockOffsetMs)
  return { isOpen: calledOff === null && !gate.locked, calledOff, gate }
}

export type MayStart = ReturnType<typeof mayStart>
