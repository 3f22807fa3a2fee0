import { stageNow } from '@/events/serverClock'
import { useMyEvents } from '@/events/useMyEvents'
import { stageTasksOf } from '@/events/workbench/lists'
import { useStagePlan } from '@/events/workbench/stagePlan'
import { RARELY_MS } from '@/server/answers'
import type { SignedInUser } from '@/session/authSession'
import { useSignedInUser } from '@/session/signedInUser'
import { useQuestion } from '@/ui/loading/useLoaded'
import { useNow } from '@/ui/useNow'
import { type ExecutionContext, shouldKeepCollecting } from '../executionState'
import { useExecutionStore } from '../executionStore'
import { describeObstacle, isStartAhead, runPlanAt } from '../run/runPlan'
import { useHasLeftStart } from '../run/useHasLeftStart'
import { RoadBanner } from './RoadBanner'

/** The start page has just asked. */
const REST_MS = 60_000

/** How long until the start, or why there is none. On the way it tells of a stage that won't take place. */
export function PlanBanner() {
  const user = useSignedInUser()
  const run = useExecutionStore(({ execution: { status, context } }) => (shouldKeepCollecting(status) ? context : null))
  return user && run?.userId === user.userId ? <PlanOfRun user={user} run={run} /> : null
}

/** Of the stage that is driven, whichever is selected. */
function PlanOfRun({ user, run: { eventId, stageId } }: { user: SignedInUser; run: ExecutionContext }) {
  const now = useNow(1000, stageNow)
  const plan = runPlanAt(useStagePlan(eventId, stageId), useHasLeftStart(), now)

  // Organisers change a start up to its last minute. On the way the network is for the drive.
  const mayWait = plan.untilStartMs !== null && plan.hasLeft !== true
  const times = { everyMs: mayWait ? undefined : RARELY_MS, restMs: REST_MS }
  useQuestion({ ...stageTasksOf(user.accessToken, eventId), ...times }, '')
  useMyEvents(user, times)

  const obstacle = describeObstacle(plan)
  if (obstacle) return <RoadBanner {...obstacle} />
  return isStartAhead(plan) && plan.countdown ? <RoadBanner tone="muted" {...plan.countdown} /> : null
}
