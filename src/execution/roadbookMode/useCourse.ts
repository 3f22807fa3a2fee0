/*
 * Turns the odometer total and the roadbook into one picture of the drive: the active box, the
 * speed limit that holds there, the waypoints passed, the next target and the distance left to the
 * finish. The active index is worked out from the distance in each render and goes back to the
 * execution store only as a copy, so the values returned here don't wait for the store. Distance
 * and passed items come from that store, while the fix and the speed come from the caller's
 * readings.
 */
import { useEffect, useMemo } from 'react'
import type { RoadbookDocument, RoadbookItem } from '@/events/roadbook/roadbookDocument'
import { stageTaskOf } from '@/events/workbench/workbenchState'
import { useWorkbenchStore } from '@/events/workbenchStore'
import { useExecutionStore } from '../executionStore'
import { totalDistanceM } from '../odometer'
import { roadbookIndexAtDistance } from '../roadbook/boxAtDistance'
import { resolveFinish } from '../roadbook/finish'
import { isOverSpeedLimit, resolveEffectiveSpeedLimit } from '../roadbook/speedZones'
import { countValidated, courseWaypoints, finishDistance, navigateTo, nextTarget } from './course'
import type { Readings } from './sampleLoop'

/**
 * One shared array keeps its identity between renders, so the memos below are not worked out anew
 * while there is no roadbook.
 */
const NO_ITEMS: RoadbookItem[] = []

/** Where the car is in its roadbook, and what comes next. */
export function useCourse(roadbook: RoadbookDocument | null, { point, speedKph }: Readings) {
  const items = roadbook?.items ?? NO_ITEMS
  // Organisers lower it without a new roadbook.
  const stage = useWorkbenchStore(
    (state) => stageTaskOf(state, roadbook?.event.eventId, roadbook?.stage?.id)?.stage ?? roadbook?.stage,
  )
  const stageMaxKph = stage?.maxSpeedKph ?? null
  const totalM = useExecutionStore((state) => totalDistanceM(state.odometer))
  const passedItemIds = useExecutionStore((state) => state.execution.passedItemIds)
  const currentIndex = roadbookIndexAtDistance(items, totalM)

  const storedIndex = useExecutionStore((state) => state.execution.progress.currentIndex)
  // Writes only on a difference, so the render that follows the update finds equal values and the
  // effect rests. Without a roadbook the stored index is left as it is.
  useEffect(() => {
    if (roadbook && storedIndex !== currentIndex) useExecutionStore.getState().setProgress({ currentIndex })
  }, [roadbook, storedIndex, currentIndex])

  const limit = useMemo(
    () => resolveEffectiveSpeedLimit({ items, currentIndex, stageMaxKph }),
    [items, currentIndex, stageMaxKph],
  )
  const validated = useMemo(() => countValidated(items, passedItemIds), [items, passedItemIds])
  const target = useMemo(() => nextTarget(items, currentIndex, passedItemIds), [items, currentIndex, passedItemIds])
  const finishM = finishDistance(items)
  const finish = resolveFinish(items)
  // remainingM falls below zero once the car is past the finish distance: with finishM 12000 and
  // totalM 12150 it is -150.
  return {
    items,
    totalM,
    currentIndex,
    stageMaxKph,
    limit,
    isOver: isOverSpeedLimit(speedKph, limit.limitKph),
    waypoints: { validated, total: courseWaypoints(items).length },
    target,
    navigation: navigateTo(items, target, point),
    finishM,
    remainingM: finishM === null ? null : finishM - totalM,
    missingFinish: roadbook && finish.kind === 'missing' ? finish.reason : null,
  }
}

export type Course = ReturnType<typeof useCourse>
