/*
 * Gathers what the page at the end of a stage shows, and sends what is still waiting. The hook
 * pins the ended run in its own state, then compares it with the execution store on each render,
 * so that counts stay live while the run itself stays put. Status and passed items come from the
 * execution store, the time from the workbench's task and queued points from the ingestion store;
 * summarizeCompletion turns them into what is read.
 */
import { useState } from 'react'
import { useIngestionStore } from '@/capture/ingestionStore'
import { withOneSilence } from '@/capture/oneSilence'
import { stageTaskOf } from '@/events/workbench/workbenchState'
import { useWorkbenchStore } from '@/events/workbenchStore'
import { isDriveOver } from '@/execution/executionState'
import { useExecutionStore } from '@/execution/executionStore'
import { totalDistanceM } from '@/execution/odometer'
import { describeBlockedNodePasses } from '@/execution/passes/nodePassQueue'
import { countValidated, courseWaypoints } from '@/execution/roadbookMode/course'
import { textOrNull } from '@/server/readers'
import { summarizeCompletion } from './completion'

/** The run that has just ended. The page keeps it for as long as it is open, also when the next run begins. */
export function useFinishedRun(distanceM: string | undefined) {
  const execution = useExecutionStore((state) => state.execution)
  const { status, context, lastCompletedRun: last } = execution
  // An ended drive needs its context to count; otherwise the last completed run stands in, which
  // is how it is still found once the store has moved on.
  const finished = (isDriveOver(status) && context) || (last?.context ?? null)
  const [run, keepRun] = useState(finished)
  // The page may be there before the stored run is.
  if (!run && finished) keepRun(finished)
  // Worked out once, on the first render, so that the figure doesn't follow the odometer of a
  // later run.
  const [drivenM] = useState(() => {
    const given = textOrNull(distanceM?.trim())
    // Null has to become NaN, since Number(null) is 0 and would pass for a distance. '12400' gives
    // 12400, while 'abc' falls back to the odometer.
    const metres = given === null ? Number.NaN : Number(given)
    return Number.isFinite(metres) ? metres : totalDistanceM(useExecutionStore.getState().odometer)
  })
  // Compared by trackId and not by stage, as a stage can be run again.
  const isCurrent = run !== null && execution.context?.trackId === run.trackId
  const isLast = run !== null && last?.context.trackId === run.trackId
  const passedItemIds = isCurrent ? execution.passedItemIds : isLast ? last.passedItemIds : []

  const task = useWorkbenchStore((state) => stageTaskOf(state, run?.eventId, run?.stageId))
  const roadbook = useWorkbenchStore((state) => state.stageRoadbookCache[run?.stageId ?? ''])
  const pendingNodes = useExecutionStore((state) => state.nodePassQueue.pending.length)
  const refusedPasses = useExecutionStore((state) => describeBlockedNodePasses(state.nodePassQueue))
  const pendingPoints = useIngestionStore((state) => state.pointsQueued + state.pendingJourneyPoints)
  const items = roadbook?.items ?? []

  // A run that is no longer the current one is summed up as 'completed', so the next run's status
  // can't reach it. Points or nodes still queued make it pending all the same.
  return {
    run,
    title: [task?.stage.stageCode, task?.stage.stageName ?? roadbook?.stage?.stageName ?? '赛段']
      .filter(Boolean)
      .join(' '),
    summary: summarizeCompletion({
      status: isCurrent ? execution.status : 'completed',
      elapsedS: task?.myProgress.completedElapsedS ?? null,
      totalM: drivenM,
      validatedWaypoints: countValidated(items, passedItemIds),
      totalWaypoints: courseWaypoints(items).length,
      pendingPoints,
      pendingNodes,
      refused: (isCurrent && status === 'completed' && execution.lastBlockReason) || refusedPasses,
    }),
  }
}

/** Sends what waits. A run that is being driven by now goes on. */
export async function sendRestOfRun(accessToken: string, finish: () => Promise<void>): Promise<void> {
  await withOneSilence(async () => {
    // The status is read when called, not taken from a render. With another run under way it isn't
    // 'sync_failed', so finish is left out and that run isn't ended. If finish throws, the
    // journeys aren't drained.
    if (useExecutionStore.getState().execution.status === 'sync_failed') await finish()
    await useIngestionStore.getState().drainPendingJourneys({ accessToken })
  })
}
