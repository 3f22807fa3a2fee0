import { router, useFocusEffect } from 'expo-router'
import { useCallback, useEffect, useEffectEvent, useRef, useState } from 'react'
import { useIngestionStore } from '@/capture/ingestionStore'
import { isLastPointLive } from '@/capture/track/pointIntake'
import { apartFromTrackId, continuedTrackId } from '@/capture/track/trackContext'
import { mayStart } from '@/events/mayStart'
import { openStages } from '@/events/openStages'
import { plannedStartOf } from '@/events/plannedStart'
import { COUNTDOWN_VISIBLE_MS, resolveStartPhase, resolveWindowPhase } from '@/events/startSchedule'
import { useMyEvents } from '@/events/useMyEvents'
import { useIsUnderWay, useStagePlan } from '@/events/workbench/stagePlan'
import { useWorkbenchStore } from '@/events/workbenchStore'
import { awaitsStart, isDriveOver, isExecutionActive } from '@/execution/executionState'
import { useExecutionStore } from '@/execution/executionStore'
import { canAutoStart, findStartNode, resolveStartZone } from '@/execution/roadbook/startZone'
import { describeObstacle, isStartAhead, runPlanAt } from '@/execution/run/runPlan'
import { useHasLeftStart } from '@/execution/run/useHasLeftStart'
import { keepAwake } from '@/platform/screen/keepAwake'
import type { SignedInUser } from '@/session/authSession'
import { countdownFeedback, startFeedback } from '@/ui/cues'
import { timeOf } from '@/ui/texts/localTime'
import { useSatelliteTime } from '../useSatelliteTime'
import { useStageClock } from '../useStageClock'
import { useStages } from '../useStages'
import { bindSelectedStage, collectUntilStart, startRun } from './selectedStage'

/** The organiser may still move the start. */
const IMMINENT_MS = 150_000
const IMMINENT_EVERY_MS = 15_000
const COUNTING_EVERY_MS = 60_000
const HAPTIC_SECONDS = 5

/** The selected stage with everything that decides about its start at this moment. */
function useStageAtStart() {
  const eventId = useWorkbenchStore((state) => state.selectedEventId)
  const stageId = useWorkbenchStore((state) => state.selectedStageId)
  const roadbook = useWorkbenchStore((state) => state.stageRoadbookCache[state.selectedStageId ?? ''] ?? null)
  const plan = useStagePlan(eventId, stageId)
  const { task } = plan
  const isUnderWay = useIsUnderWay(plan)
  const hasLeft = useHasLeftStart()
  /** Here the driver goes on, or begins anew, after another phone. */
  const isAnswered = useIngestionStore(() => continuedTrackId() !== null || apartFromTrackId() !== null)
  const status = useExecutionStore((state) => state.execution.status)
  const runStageId = useExecutionStore((state) => state.execution.context?.stageId ?? null)
  // A car doesn't start by itself where the phone has seen it before a pause, or before a restart.
  const lastPoint = useIngestionStore((state) => (isLastPointLive() ? state.lastPoint : null))

  const { startMode, ownStartTime: plannedStart } = plannedStartOf(task)
  const offset = task?.clockOffsetMs ?? 0
  const isActive = isExecutionActive(status)
  const isChecked = awaitsStart(status)

  const at = (time: number) => {
    const { gate } = mayStart(plan, time)
    const start = resolveStartPhase({ plannedStartTime: plannedStart, now: time + offset })
    const isCounting = start?.phase === 'countdown' || start?.phase === 'urgent'
    return { gate, start, isCounting }
  }
  const isFast = (time: number) => {
    const { gate, start } = at(time)
    const opensSoon = gate.locked && gate.remainingMs !== null && gate.remainingMs <= COUNTDOWN_VISIBLE_MS
    const isNear = start !== null && Math.abs(start.remainingMs) <= COUNTDOWN_VISIBLE_MS
    return isNear || (startMode !== 'fixed' && isChecked) || (!isActive && opensSoon)
  }
  const planned = timeOf(plannedStart)
  const now = useStageClock(isFast, (time) => (planned !== null && at(time).isCounting ? planned - offset : null))

  const { start, isCounting } = at(now)
  const isOwnRun = isActive && runStageId === stageId
  const run = runPlanAt(plan, isOwnRun ? hasLeft : null, now)
  const obstacle = isOwnRun ? describeObstacle(run) : null
  const { rollingWindowFrom: from = null, rollingWindowTo: to = null } = task?.schedule ?? {}
  const zone = resolveStartZone({
    startNode: roadbook && findStartNode(roadbook.items),
    fix: lastPoint && {
      lat: lastPoint.lat,
      lng: lastPoint.lng,
      headingDeg: lastPoint.bearing ?? null,
      speedMps: lastPoint.speed ?? null,
    },
  })
  return {
    eventId,
    stageId,
    roadbook,
    task,
    status,
    isActive,
    /** The check has passed, and the organiser lets the stage start, or it goes on from another phone. */
    isAllowed: isChecked && (run.start.isOpen || (isUnderWay && isAnswered)),
    mayStart: run.start,
    /** The user is on the stage, as far as is known, and may go on here. */
    isUnderWay,
    /** Another stage is being driven; it has to end first. */
    isOthersRun: isActive && !isOwnRun,
    /** This stage is in its roadbook already, and its fixed start is still ahead. */
    isEarlyRun: isOwnRun && isStartAhead(run),
    /** Why a stage that is in its roadbook doesn't start, or won't take place. */
    obstacle,
    /** A driver who went into the roadbook before the start feels the last seconds there. */
    isRunDue: isOwnRun && hasLeft !== true && obstacle === null,
    /** A fixed start that is still to come. */
    isAhead: isStartAhead(run),
    startMode,
    plannedStart,
    now,
    start,
    isCounting,
    window: resolveWindowPhase({ from, to, now: now + offset }),
    hasStartNode: roadbook !== null && findStartNode(roadbook.items) !== null,
    zone,
  }
}

export type StageAtStart = ReturnType<typeof useStageAtStart>

/** Tells when the driver's planned start is moved while they look at it. */
function useStartTimeChange(plannedStart: string | null) {
  const [seen, setSeen] = useState(plannedStart)
  const [change, setChange] = useState<{ from: string; to: string } | null>(null)
  if (plannedStart && plannedStart !== seen) {
    setSeen(plannedStart)
    if (seen && timeOf(seen) !== timeOf(plannedStart)) setChange({ from: seen, to: plannedStart })
  }
  return { change, acceptChange: () => setChange(null) }
}

/** Leads into the roadbook: by itself at the start, by the driver's button, or after a question. */
export function useStageStart(user: SignedInUser | null, hasOtherRun: boolean) {
  const stage = useStageAtStart()
  const { eventId, stageId, roadbook, startMode, start, zone, isAllowed, isCounting } = stage
  const { change, acceptChange } = useStartTimeChange(stage.plannedStart)
  const [isAsking, setIsAsking] = useState(false)
  const hasEntered = useRef(false)
  const isFocused = useRef(false)
  const isBelowRoadbook = useRef(false)
  const trackId = useIngestionStore((state) => state.trackId)
  const isHydrated = useExecutionStore((state) => state.isHydrated)

  useFocusEffect(
    useCallback(() => {
      // The stage may have ended in its roadbook, by the organiser perhaps: then nobody is asked to start it again.
      if (isBelowRoadbook.current && isDriveOver(useExecutionStore.getState().execution.status)) return openStages()
      isFocused.current = true
      bindSelectedStage()
      return () => {
        isFocused.current = false
      }
    }, []),
  )
  // biome-ignore lint/correctness/useExhaustiveDependencies: whatever changes of the stage or its track binds it anew.
  useEffect(() => {
    if (isFocused.current) bindSelectedStage()
  }, [user, eventId, stageId, roadbook, trackId, isHydrated])

  useFocusEffect(
    // biome-ignore lint/correctness/useExhaustiveDependencies: the track comes back after the run, or is another one.
    useCallback(() => {
      if (isAllowed) collectUntilStart().catch(() => {})
    }, [isAllowed, trackId]),
  )

  useEffect(() => (isCounting ? keepAwake('stage-start-countdown') : undefined), [isCounting])
  const allowLocation = useSatelliteTime()
  const isImminent = (start?.remainingMs ?? 0) <= IMMINENT_MS
  useMyEvents(user)
  useStages(user, eventId, !isCounting ? null : isImminent ? IMMINENT_EVERY_MS : COUNTING_EVERY_MS)

  const isDue = start?.phase === 'due'
  const secondsLeft =
    startMode === 'fixed' && (isAllowed || stage.isRunDue) && start && (start.phase === 'urgent' || isDue)
      ? Math.ceil(start.remainingMs / 1000)
      : null
  useEffect(() => {
    if (secondsLeft !== null && secondsLeft <= HAPTIC_SECONDS) countdownFeedback(secondsLeft === 0)
  }, [secondsLeft])

  const enterRoadbook = (): boolean => {
    // The page stays below the roadbook; a second press, or a late tick, must not open it twice.
    if (!isFocused.current) return false
    isFocused.current = false
    isBelowRoadbook.current = true
    setIsAsking(false)
    startRun()
    router.push('/roadbook-mode')
    return true
  }

  const isInside = canAutoStart(zone)
  const isFixed = startMode === 'fixed'
  const phase = start?.phase
  const mayEnter = isAllowed && stage.mayStart.isOpen && !hasOtherRun
  const enterByItself = useEffectEvent(() => {
    if (!mayEnter || hasEntered.current || change || !isFocused.current) return
    if (isFixed && phase !== 'due' && phase !== 'late') return
    if (isInside) {
      if (!isFixed) startFeedback()
      hasEntered.current = true
      enterRoadbook()
    } else if (isFixed && isDue) setIsAsking(true)
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: each of them may be the last thing that was missing.
  useEffect(() => enterByItself(), [phase, isInside, change, startMode, mayEnter])

  // A card over the roadbook must not hide the way from a car that is under way.
  const isWaiting = !stage.isActive || (stage.isEarlyRun && isInside)
  return {
    ...stage,
    change: isWaiting ? change : null,
    /** For a phone whose time only satellites can set right, and that may not hear them. */
    allowLocation,
    acceptChange() {
      acceptChange()
      // The question was about the start that is no more.
      setIsAsking(false)
    },
    isAsking,
    stopAsking: () => setIsAsking(false),
    enterRoadbook,
    /** A fixed start is timed by the schedule, wherever the car stands. */
    pressStart: () => (isFixed || isInside ? enterRoadbook() : setIsAsking(true)),
    confirmStart() {
      hasEntered.current = true
      enterRoadbook()
    },
  }
}

export type StageStart = ReturnType<typeof useStageStart>
