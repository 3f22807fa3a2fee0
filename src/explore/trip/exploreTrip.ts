import { type Fields, fieldsOf, listOf, numberOrNull, oneOf, plainText, recordsOf, textOrNull } from '@/server/readers'
import { withDefaults } from '@/server/storedRecords'
import { normalizePointTexts, type PointTexts } from '../points/pointRecords'
import { normalizeJourney, type ServerJourney } from './serverJourney'
import { UPLOAD_SCOPES, type UploadScope } from './uploadScope'

/** In degrees (WGS-84). */
export interface Position {
  lat: number
  lng: number
}

export type TravelMode = 'walk' | 'cycling' | 'drive'

/** A route prepared for a run by the signed-in user. Times are ISO texts. */
export interface ExploreTrip {
  routeId: string
  routeName: string
  activityId: string
  activityName: string
  city: string | null
  /** After this time no run may start or resume. */
  activityEndTime: string | null
  roadbookVersionId: string
  arrowStyle: string
  line: Position[]
  distanceM: number
  estimatedDurationMinutes: number | null
  points: TripPoint[]
  completion: TripCompletion
  partySize: number | null
  canStart: boolean
  startBlockReason: string | null
  /** The user's run of this route that the server still holds open. */
  activeJourney: ServerJourney | null
  /** Handed back when a journey is created. */
  snapshotToken: string | null
  minUploadScope: UploadScope
  planMode: TravelMode
  startName: string | null
}

export interface TripPoint extends PointTexts, Position {
  /** The point's key in check-ins, tasks and media. */
  pointKey: string
  seq: number
  kind: 'point' | 'turn'
  gapM: number | null
  /** The manoeuvre of a turn. */
  move: string | null
  road: string
  /** Within so many metres the user may check in. */
  radiusM: number
  manualAllowed: boolean
  photoRequired: boolean
  task: TripTask | null
  /** Points earned by the check-in and by the task. */
  checkinValue: number
  taskValue: number
}

export interface TripTask {
  name: string
  instruction: string
  /** "generic", "photo" or "answer". */
  taskType: string
  required: boolean
  successText: string | null
}

/** @public */
export interface TripCompletion {
  text: string
  /** "all", or "count": `requiredCount` check-ins are enough. */
  mode: string
  /** "completion" or "rogaine". */
  scoringMode: string
  requiredCount: number | null
  inOrder: boolean
  fullScore: number
  deadline: string | null
  timeLimitMinutes: number | null
  ranked: boolean
}

/** Pairs of longitude and latitude; a third number, an altitude, is left out. */
export const normalizeLine = (value: unknown): Position[] =>
  listOf(value).flatMap((pair) => {
    const [lng, lat] = listOf(pair).map(numberOrNull)
    return typeof lng === 'number' && typeof lat === 'number' ? [{ lng, lat }] : []
  })

export function normalizeTrip(value: unknown): ExploreTrip {
  const trip = fieldsOf(value)
  return {
    routeId: plainText(trip.route_id),
    routeName: plainText(trip.route_name),
    activityId: plainText(trip.activity_id),
    activityName: plainText(trip.activity_name),
    city: textOrNull(trip.city),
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
    activeJourney: trip.active_journey ? normalizeJourney(trip.active_journey) : null,
    snapshotToken: textOrNull(trip.snapshot_token),
    minUploadScope: oneOf(trip.min_upload_scope, UPLOAD_SCOPES, 'checkins'),
    planMode: oneOf(trip.plan_mode, ['cycling', 'drive'], 'walk'),
    startName: textOrNull(trip.start_name),
  }
}

const normalizeTripPoint = (point: Fields): TripPoint => ({
  ...normalizePointTexts(point),
  pointKey: plainText(point.point_key),
  seq: numberOrNull(point.seq) ?? 0,
  kind: point.kind === 'turn' ? 'turn' : 'point',
  lat: numberOrNull(point.lat) ?? 0,
  lng: numberOrNull(point.lng) ?? 0,
  gapM: numberOrNull(point.gap_m),
  move: textOrNull(point.move),
  road: plainText(point.road),
  radiusM: numberOrNull(point.radius_m) ?? 60,
  manualAllowed: point.manual_allowed === true,
  photoRequired: point.photo_required === true,
  task: point.task ? normalizeTask(point.task) : null,
  checkinValue: numberOrNull(point.checkin_value) ?? 0,
  taskValue: numberOrNull(point.task_value) ?? 0,
})

/** As an earlier version of the app may have stored it. */
export const storedTrip = (trip: unknown): ExploreTrip =>
  withDefaults(trip, { ...normalizeTrip({}), points: [normalizeTripPoint({})] })

function normalizeTask(value: unknown): TripTask {
  const task = fieldsOf(value)
  return {
    name: textOrNull(task.name) ?? '任务',
    instruction: plainText(task.instruction),
    taskType: textOrNull(task.task_type) ?? 'generic',
    required: task.required === true,
    successText: textOrNull(task.success_text),
  }
}

function normalizeCompletion(value: unknown): TripCompletion {
  const completion = fieldsOf(value)
  return {
    text: plainText(completion.text),
    mode: textOrNull(completion.mode) ?? 'all',
    scoringMode: textOrNull(completion.scoring_mode) ?? 'completion',
    requiredCount: numberOrNull(completion.required_count),
    inOrder: completion.in_order === true,
    fullScore: numberOrNull(completion.full_score) ?? 0,
    deadline: textOrNull(completion.deadline),
    timeLimitMinutes: numberOrNull(completion.time_limit_minutes),
    ranked: completion.ranked !== false,
  }
}
