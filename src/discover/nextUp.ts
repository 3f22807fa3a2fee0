import { whyCalledOff } from '@/events/mayStart'
import { plannedStartOf } from '@/events/plannedStart'
import type { StageTask } from '@/events/stageTasks'
import { formatLongRemaining, resolveStartPhase, resolveWindowPhase } from '@/events/startSchedule'
import { formatStageCode } from '@/results/resultFormats'
import { ofTable } from '@/server/readers'
import { beijingClock, beijingDate, beijingDay } from '@/ui/texts/beijingTime'
import { type TimeText, timeOf } from '@/ui/texts/localTime'

/** What comes next in an event, for the user's home pages. */
export interface NextUp {
  kind: 'running' | 'next' | 'rerun' | 'closed' | 'all_done'
  /** The stage that runs or comes next; null where there is none. */
  stageId: string | null
  stageCode: string | null
  stageName: string | null
  /** How the stage starts. */
  startLine: string | null
  /** Only on the day of a fixed start. */
  countdownMs: number | null
  startModeLabel: string | null
  done: number
  total: number
  /** The event's stages, in their order. */
  segments: Segment[]
}

export type Segment = 'done' | 'next' | 'missed' | 'todo'

const START_MODES: Record<string, string> = {
  fixed: '固定发车',
  rolling: '滚动发车',
  rolling_window: '限时滚动发车',
}

const CLOSED = ['finished', 'cancelled']

/** A stage that may be run again is open once more. */
export const isStageDone = ({ myProgress }: StageTask): boolean =>
  myProgress.trackStatus === 'completed' && !myProgress.rerunFrom

const isClosed = ({ stage }: StageTask): boolean => CLOSED.includes(stage.status)

/** Whether the user has still to drive it, and can. */
const isAhead = (task: StageTask): boolean => !isStageDone(task) && whyCalledOff({ task }) === null

/** Whether its time has gone by. The driver may start it all the same, but is hardly about to. */
function isMissed(task: StageTask, now: number): boolean {
  if (task.myProgress.rerunFrom) return false
  const time = now + task.clockOffsetMs
  const { startMode, plannedStartTime } = plannedStartOf(task)
  if (startMode === 'fixed') return resolveStartPhase({ plannedStartTime, now: time })?.phase === 'stale'
  const { rollingWindowFrom: from, rollingWindowTo: to } = task.schedule
  return resolveWindowPhase({ from, to, now: time })?.phase === 'closed'
}

/** The first stage that is still to be driven. One that was missed stands back for what is still to come. */
export function nextStageOf(tasks: readonly StageTask[], now: number): StageTask | undefined {
  const ahead = tasks.filter(isAhead)
  return ahead.find((task) => !isMissed(task, now)) ?? ahead[0]
}

/** How a stage starts, by the server's clock. `now` is the phone's. */
export const startTextOf = (task: StageTask, now: number): string | null =>
  describeNextStart({
    ...plannedStartOf(task),
    rollingWindowFrom: task.schedule.rollingWindowFrom,
    now: now + task.clockOffsetMs,
  })

interface NextUpInput {
  tasks: readonly StageTask[]
  /** The stage that runs on this phone, when it is one of this event's. */
  runningStageId: string | null
  /** The stage that was checked on this phone and waits for its start. */
  awaitedStageId?: string | null
  /** A stage of this phone that isn't next: it goes on on another phone, or won't take place. */
  leftStageId?: string | null
  /** By the phone's clock; starts are counted by the server's. */
  now: number
}

export function buildNextUp(input: NextUpInput): NextUp | null {
  const { tasks, runningStageId, awaitedStageId, leftStageId, now } = input
  if (tasks.length === 0) return null
  const running = tasks.find(({ stage }) => stage.id === runningStageId)
  // The co-driver's phone may have driven it meanwhile.
  const awaited = tasks.find((task) => task.stage.id === awaitedStageId && isAhead(task))
  const others = tasks.filter(({ stage }) => stage.id !== leftStageId)
  const next = running ?? awaited ?? nextStageOf(others, now)
  const done = tasks.filter(isStageDone).length
  const segments = tasks.map((task): Segment => {
    if (isStageDone(task)) return 'done'
    if (task === next) return 'next'
    return isClosed(task) ? 'missed' : 'todo'
  })
  const course = { done, total: tasks.length, segments }
  // The stage that isn't next here is still to be driven, or is just being driven elsewhere.
  if (!next && tasks.some(isAhead)) return null
  if (!next) {
    const nothing = { stageId: null, stageCode: null, stageName: null, startLine: null }
    const kind = done < tasks.length ? 'closed' : 'all_done'
    return { kind, ...nothing, countdownMs: null, startModeLabel: null, ...course }
  }

  const stage = { stageId: next.stage.id, stageCode: formatStageCode(next.stage), stageName: next.stage.stageName }
  const labelOf = (mode: string) => ofTable(START_MODES, mode) ?? null
  if (running) {
    const startModeLabel = labelOf(running.schedule.startMode)
    return { kind: 'running', ...stage, startLine: '执行中', countdownMs: null, startModeLabel, ...course }
  }
  const { startMode, plannedStartTime } = plannedStartOf(next)
  return {
    kind: next.myProgress.rerunFrom ? 'rerun' : 'next',
    ...stage,
    startLine: startTextOf(next, now)?.replace(/ · 还有 .*$/, '') ?? null,
    countdownMs: startMode === 'fixed' ? untilToday(plannedStartTime, now + next.clockOffsetMs) : null,
    startModeLabel: labelOf(startMode),
    ...course,
  }
}

/** A start tomorrow has no countdown, however close it is. */
function untilToday(time: TimeText, now: number): number | null {
  const start = timeOf(time)
  return start !== null && start > now && beijingDay(start) === beijingDay(now) ? start - now : null
}

interface NextStart {
  startMode: string
  plannedStartTime: TimeText
  rollingWindowFrom: TimeText
  now: number
}

export function describeNextStart({ startMode, plannedStartTime, rollingWindowFrom, now }: NextStart): string | null {
  const moment = (ms: number) => {
    const { month, day } = beijingDate(ms)
    return beijingDay(ms) === beijingDay(now) ? beijingClock(ms) : `${month}/${day} ${beijingClock(ms)}`
  }
  if (startMode === 'rolling' || startMode === 'rolling_window') {
    const opens = timeOf(rollingWindowFrom)
    return opens === null || opens <= now ? '到点自行出发' : `${moment(opens)} 起到点自行出发`
  }
  const start = timeOf(plannedStartTime)
  if (start === null) return null
  const isToday = beijingDay(start) === beijingDay(now)
  return `${moment(start)} 发车${isToday && start > now ? ` · 还有 ${formatLongRemaining(start - now)}` : ''}`
}
