import { type Fields, fieldsOf, listOf, numberOrNull, oneOf, plainText, recordsOf, textOrNull } from '@/server/readers'
import { withDefaults } from '@/server/storedRecords'
import { normalizePointTexts } from '../points/pointRecords'
import { normalizeJourney } from './serverJourney'
import { UPLOAD_SCOPES } from './uploadScope'

/** In degrees (WGS-84). */
export interface Position {
  lat: number
  lng: number
}

export type TravelMode = 'walk' | 'cycling' | 'drive'

/** Pairs of longitude and latitude; a third number, an altitude, is left out. */
export const normalizeLine = (value: unknown): Position[] =>
  listOf(value).flatMap((pair) => {
    const [lng, lat] = listOf(pair).map(numberOrNull)
    return typeof lng === 'number' && typeof lat === 'number' ? [{ lng, lat }] : []
  })

export function normalizeTrip(value: unknown) {
  const trip = fieldsOf(value)
  return {
    routeId: plainText(trip.route_id),
    routeName: plainText(trip.route_name),
    activityId: plainText(trip.activity_id),
    activityName: plainText(trip.activity_name),
    city: textOrNull(trip.city),
    /** After this time no run may start or resume. */
    activityEndTime: textOrNull(trip.activity_end_time),
    roadbookVersionId: plainText(trip.roadbook_version_id),
    arrowStyle: textOrNull(trip.arrow_style) ?? 'brand',
    line: normalizeLine(trip.line),
    distanceM: numberOrNull(trip.distance_m) ?? 0,
    estimatedDurationMinutes: numberOrNull(trip.estimated_duration_minutes),
    points: recordsOf(trip.points).map(normalizeTripPoint),
    completion: normalizeCompletion(trip.completion),
    partySize: numberOrNull(trip.party_size),
    canStart: trip.can_start === true,
    startBlockReason: textOrNull(trip.start_block_reason),
    /** The user's run of this route that the server still holds open. */
    activeJourney: trip.active_journey ? normalizeJourney(trip.active_journey) : null,
    /** Handed back when a journey is created. */
    snapshotToken: textOrNull(trip.snapshot_token),
    minUploadScope: oneOf(trip.min_upload_scope, UPLOAD_SCOPES, 'checkins'),
    planMode: oneOf(trip.plan_mode, ['cycling', 'drive'], 'walk' as const),
    startName: textOrNull(trip.start_name),
  }
}
/** A route prepared for a run by the signed-in user. Times are ISO texts. */
export type ExploreTrip = ReturnType<typeof normalizeTrip>

const normalizeTripPoint = (point: Fields) => ({
  ...normalizePointTexts(point),
  /** The point's key in check-ins, tasks and media. */
  pointKey: plainText(point.point_key),
  seq: numberOrNull(point.seq) ?? 0,
  kind: point.kind === 'turn' ? ('turn' as const) : ('point' as const),
  lat: numberOrNull(point.lat) ?? 0,
  lng: numberOrNull(point.lng) ?? 0,
  gapM: numberOrNull(point.gap_m),
  /** The manoeuvre of a turn. */
  move: textOrNull(point.move),
  road: plainText(point.road),
  /** Within so many metres the user may check in. */
  radiusM: numberOrNull(point.radius_m) ?? 60,
  manualAllowed: point.manual_allowed === true,
  photoRequired: point.photo_required === true,
  task: point.task ? normalizeTask(point.task) : null,
  /** Points earned by the check-in and by the task. */
  checkinValue: numberOrNull(point.checkin_value) ?? 0,
  taskValue: numberOrNull(point.task_value) ?? 0,
})
export type TripPoint = ReturnType<typeof normalizeTripPoint>

/** As an earlier version of the app may have stored it. */
export const storedTrip = (trip: unknown): ExploreTrip =>
  withDefaults(trip, { ...normalizeTrip({}), points: [normalizeTripPoint({})] })

function normalizeTask(value: unknown) {
  const task = fieldsOf(value)
  return {
    name: textOrNull(task.name) ?? '任务',
    instruction: plainText(task.instruction),
    /** "generic", "photo" or "answer". */
    taskType: textOrNull(task.task_type) ?? 'generic',
    required: task.required === true,
    successText: textOrNull(task.success_text),
  }
}
export type TripTask = ReturnType<typeof normalizeTask>

function normalizeCompletion(value: unknown) {
  const completion = fieldsOf(value)
  return {
    text: plainText(completion.text),
    /** "all", or "count": `requiredCount` check-ins are enough. */
    mode: textOrNull(completion.mode) ?? 'all',
    /** "completion" or "rogaine". */
    scoringMode: textOrNull(completion.scoring_mode) ?? 'completion',
    requiredCount: numberOrNull(completion.required_count),
    inOrder: completion.in_order === true,
    fullScore: numberOrNull(completion.full_score) ?? 0,
    deadline: textOrNull(completion.deadline),
    timeLimitMinutes: numberOrNull(completion.time_limit_minutes),
    ranked: completion.ranked !== false,
  }
}
/** @public */
export type TripCompletion = ReturnType<typeof normalizeCompletion>
