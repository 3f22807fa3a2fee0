import { router } from 'expo-router'
import { isCancelled } from '@/events/eventGroups'
import { whyCalledOff } from '@/events/mayStart'
import type { MyEvent } from '@/events/myEvents'
import type { StageTask } from '@/events/stageTasks'
import { eventBlockedReason } from '@/events/statusLabels'
import { stageTasksOf } from '@/events/workbench/lists'
import { withOwnDrives } from '@/events/workbench/ownDrives'
import { useStagePlan } from '@/events/workbench/stagePlan'
import { useWorkbenchStore } from '@/events/workbenchStore'
import { awaitsStart, isExecutionActive, shouldKeepCollecting } from '@/execution/executionState'
import { useExecutionStore } from '@/execution/executionStore'
import { isStartAhead, runPlanAt } from '@/execution/run/runPlan'
import { useHasLeftStart } from '@/execution/run/useHasLeftStart'
import { isLastResultUnseen, pickEventLastResult } from '@/results/resultsHeadline'
import { resultsOverviewOf, useResultsSeenStore } from '@/results/resultsSeenStore'
import type { SignedInUser } from '@/session/authSession'
import { openStageHub } from '@/stage/openStageHub'
import { useStageClock } from '@/stage/useStageClock'
import { useQuestion } from '@/ui/loading/useLoaded'
import { buildNextUp } from '../nextUp'
import { NextUpCard } from './NextUpCard'
import { useEventChat } from './useEventChat'

interface PrimaryTripCardProps {
  user: SignedInUser
  event: MyEvent
  /** The event's stage runs on this phone. */
  isLocal: boolean
}

const HOUR_MS = 3_600_000

const NO_TASKS: StageTask[] = []

export function PrimaryTripCard({ user, event, isLocal }: PrimaryTripCardProps) {
  const { eventId } = event
  const tasks = useWorkbenchStore((state) => state.stageTasksByEvent[eventId] ?? NO_TASKS)
  const status = useExecutionStore((state) => state.execution.status)
  const isHandedOver = useExecutionStore((state) => state.execution.isHandedOver)
  const run = useExecutionStore((state) => state.execution.context)
  const { overview, seen, markSeen } = useResultsSeenStore()
  const stageId = run?.eventId === eventId && run.userId === user.userId ? run.stageId : null
  const plan = useStagePlan(eventId, stageId)
  const hasLeft = useHasLeftStart()
  // A stage that has ended here counts as done, although the server may hear of it much later.
  const hasEnded = (status === 'sync_failed' || status === 'completed') && !isHandedOver
  const isDone = plan.task?.myProgress.trackStatus === 'completed'

  /** Before its start a stage doesn't run yet, also in its roadbook, and the countdown matters most. */
  const isAwaitedAt = (now: number) =>
    awaitsStart(status) || (shouldKeepCollecting(status) && isStartAhead(runPlanAt(plan, hasLeft, now)))

  const nextUpAt = (now: number) => {
    const isAwaited = isAwaitedAt(now)
    const isRunning = isExecutionActive(status) && !isAwaited
    const isLeft = isAwaited ? whyCalledOff(plan) !== null : isHandedOver === true && !isDone
    // A cancelled event has nothing to count down to, except for a driver who is on one of its stages.
    if (isCancelled(event) && !(isRunning && stageId)) return null
    return buildNextUp({
      tasks: hasEnded && stageId ? withOwnDrives(tasks, { [stageId]: 'finished' }) : tasks,
      runningStageId: isRunning ? stageId : null,
      awaitedStageId: isAwaited && !isLeft ? stageId : null,
      leftStageId: isLeft ? stageId : null,
      now,
    })
  }
  // Within the last hour the countdown shows seconds.
  const time = useStageClock((at) => (nextUpAt(at)?.countdownMs ?? HOUR_MS) < HOUR_MS)
  const nextUp = nextUpAt(time)

  // Who comes to their trips after a stage finds its result there as soon as it is published.
  useQuestion(resultsOverviewOf(user), '')
  // The stored stages may be from the last run of the app, and organisers move starts at short notice.
  useQuestion(stageTasksOf(user.accessToken, eventId), '')

  // The stage that waits for its start here has been called off since, or driven with another phone.
  const isElsewhere = nextUp !== null && nextUp.stageId !== stageId
  const isPassedOver = isAwaitedAt(time) && (isElsewhere || whyCalledOff(plan) !== null)

  const chat = useEventChat(user, eventId)
  const lastResult = pickEventLastResult(overview, eventId)
  const props = {
    event,
    blocked: eventBlockedReason(event.status),
    localRunning: isLocal && status !== 'sync_failed' && !isPassedOver,
    syncFailed: isLocal && status === 'sync_failed',
    lastResult,
    chat,
    lastResultUnseen: isLastResultUnseen(overview, eventId, seen),
    onContinue: () => router.push('/roadbook-mode'),
    onStages: () => openStageHub(eventId, 'stages'),
    onResults: () => openStageHub(eventId, 'results'),
    onLastResult: () => {
      if (!lastResult) return
      markSeen(eventId, lastResult.stageId)
      if (lastResult.stageId === null) router.push({ pathname: '/result-event', params: { eventId } })
      else router.push({ pathname: '/result-stage', params: { eventId, stageId: lastResult.stageId } })
    },
  }
  return <NextUpCard {...props} now={time} nextUp={nextUp} />
}
