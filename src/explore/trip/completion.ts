/*
 * Works out, from a trip, the set of checked point keys and the set of point keys whose tasks are
 * done, what a run has earned and what still stands against it. Nothing is stored here, so callers
 * must pass the current sets each time. The counts rest on `targetsOf`, which leaves out turns and
 * points without a check-in. `forecastFinish` joins the score with the reasons and the list of
 * what is left, while `inFinishZone` answers separately, from the position or from standing still.
 */
import { distanceTo } from './distance'
import type { ExploreTrip, Position, TripPoint } from './exploreTrip'
import type { MissingItem } from './serverJourney'
import { type Checked, finishPoint, targetsOf } from './targets'

// How far a run has come, whether it counts as complete, and when it may be finished.

/** Whoever has all compulsory points and stands still this long may finish anywhere. @public */
export const STILL_TO_FINISH_MS = 60_000

/**
 * A lower bound, not a replacement for the point's own radius: a finish with a radius of 30 m is
 * widened to 60 m, one with 100 m keeps its 100 m.
 */
export const FINISH_RADIUS_M = 60

type Scored = Pick<ExploreTrip, 'points' | 'completion'>

const isRequired = ({ checkin }: TripPoint) => checkin === 'required'
const sum = (points: readonly TripPoint[], worth: (point: TripPoint) => number) =>
  points.reduce((total, point) => total + worth(point), 0)

/**
 * A task adds its value only at a checked point. With 10 for the check-in and 5 for the task, a
 * done task without the check-in gives 0, the check-in alone 10 and both 15. A `fullScore` of 0
 * counts as not given, and the values of all targets are added up instead.
 */
export function progressOf(trip: Scored, checked: Checked, doneTasks: Checked) {
  const targets = targetsOf(trip)
  const reached = targets.filter(({ pointKey }) => checked.has(pointKey))
  return {
    checked: reached.length,
    total: targets.length,
    requiredChecked: reached.filter(isRequired).length,
    requiredTotal: targets.filter(isRequired).length,
    score: sum(
      reached,
      ({ pointKey, checkinValue, task, taskValue }) => checkinValue + (task && doneTasks.has(pointKey) ? taskValue : 0),
    ),
    full: trip.completion.fullScore || sum(targets, ({ checkinValue, taskValue }) => checkinValue + taskValue),
  }
}
export type TripProgress = ReturnType<typeof progressOf>

/**
 * `complete` depends on `reasons` alone, so `missing` may still hold items when it is true: with
 * "count" and 3 of 5 points needed, three check-ins leave two points listed.
 */
export function forecastFinish(trip: Scored, checked: Checked, doneTasks: Checked) {
  const reasons = reasonsAgainst(trip, checked, doneTasks)
  const { score, full } = progressOf(trip, checked, doneTasks)
  return { complete: reasons.length === 0, reasons, score, full, missing: missingOf(trip, checked, doneTasks) }
}
export type FinishForecast = ReturnType<typeof forecastFinish>

/**
 * An unchecked point makes a single item that carries the value of its task as well, and is
 * required if either of the two is. The task gets an item of its own only after the check-in, so
 * that no value is listed twice.
 */
const missingOf = (trip: Scored, checked: Checked, doneTasks: Checked): MissingItem[] =>
  targetsOf(trip).flatMap((point): MissingItem[] => {
    const { pointKey, name, task, checkinValue, taskValue } = point
    if (!checked.has(pointKey)) {
      const required = isRequired(point) || task?.required === true
      return [{ pointKey, name, value: checkinValue + taskValue, required, what: 'point' }]
    }
    if (!task || doneTasks.has(pointKey)) return []
    return [{ pointKey, name, value: taskValue, required: task.required, what: 'task' }]
  })

function reasonsAgainst(trip: Scored, checked: Checked, doneTasks: Checked): string[] {
  const { scoringMode, mode, requiredCount } = trip.completion
  // Under this scoring even a missed compulsory point is no reason, so a run is complete with any
  // number of check-ins, zero included.
  if (scoringMode === 'rogaine') return []
  const targets = targetsOf(trip)
  const isChecked = ({ pointKey }: TripPoint) => checked.has(pointKey)
  const count = targets.filter(isChecked).length
  const reasons: string[] = []
  // "count" with a `requiredCount` of null or 0 falls through to the rule that all targets are
  // needed. Reaching the count isn't enough by itself, since the compulsory points and tasks below
  // are checked in either mode.
  if (mode === 'count' && requiredCount) {
    if (count < requiredCount) reasons.push(`只打了 ${count} 个点，要打够 ${requiredCount} 个`)
  } else if (count < targets.length) reasons.push(`还有 ${targets.length - count} 个点没打，要求全部打`)

  const missed = targets.filter((point) => isRequired(point) && !isChecked(point))
  // A done task still counts as undone while its point is unchecked. A compulsory point with a
  // compulsory task therefore gives two reasons when it is missed.
  const undone = targets.filter((point) => point.task?.required && !(isChecked(point) && doneTasks.has(point.pointKey)))
  return [
    ...reasons,
    ...missed.map(({ name }) => `${name}是必打卡`),
    ...undone.map(({ name }) => `${name}的任务是必做`),
  ]
}

export function inFinishZone(from: {
  trip: Pick<ExploreTrip, 'points'>
  here: Position | null
  checked: Checked
  /** Since when the user hasn't moved, in ms. */
  stillSince: number | null
  now: number
}): boolean {
  const { trip, here, checked, stillSince, now } = from
  const finish = finishPoint(trip)
  if (finish && here && distanceTo(finish, here) <= Math.max(finish.radiusM, FINISH_RADIUS_M)) return true
  const required = targetsOf(trip).filter(isRequired)
  // `every` is true for an empty list, so without the check of the length a trip that has no
  // compulsory points could be finished anywhere after a minute's rest.
  const hasAll = required.length > 0 && required.every(({ pointKey }) => checked.has(pointKey))
  return hasAll && stillSince !== null && now - stillSince >= STILL_TO_FINISH_MS
}

/** How long a run has lasted without its pauses, in ms. */
export const elapsedMs = (from: {
  /**
   * `pausedMs` holds the earlier pauses only, because a running pause is cut off by counting up to
   * `pausedAt`. Started at 0, with 10,000 ms paused before and a pause since 60,000, the result
   * stays 50,000 however late `now` is.
   */
  startedAt: number
  pausedMs: number
  pausedAt: number | null
  now: number
}): number => Math.max(0, (from.pausedAt ?? from.now) - from.startedAt - from.pausedMs)
