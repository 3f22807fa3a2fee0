import { normalizeRegistration, type Registration } from '@/events/registration/registration'
import { type Fields, fieldsOf, numberOrNull, oneOf, plainText, recordsOf, textOrNull, textsOf } from '@/server/readers'

// What everybody can read about explore activities. Times are ISO texts.

export interface ExploreActivityCard {
  id: string
  name: string
  tagline: string
  city: string | null
  endPlace: string | null
  /** "city" or "multi_city". */
  scope: string
  scopeLabel: string
  /** Such as "self_drive". */
  activityType: string
  activityTypeLabel: string
  difficultyLabel: string
  durationMinutes: number | null
  /** "day" where the duration is to be told in days. */
  durationUnit: string | null
  totalDistanceM: number | null
  /** "open", "approval" or "invite_only". */
  joinPolicy: string
  joinPolicyLabel: string
  audienceTags: string[]
  isFeatured: boolean
  coverUrl: string | null
  coverThumbUrl: string | null
  routeCount: number
  checkinCount: number
  publishedAt: string | null
  status: string
  statusLabel: string
  startTime: string | null
  endTime: string | null
  registrationStartTime: string | null
  registrationEndTime: string | null
  participantLimit: number | null
}

export interface ExploreActivityDetail extends ExploreActivityCard {
  description: string
  notice: string
  bestSeason: string | null
  bestTimeText: string | null
  transportLabel: string
  safetyLevel: string
  viaPlaces: string[]
  registration: Registration | null
  routes: ActivityRoute[]
}

export interface ActivityRoute {
  id: string
  name: string
  tagline: string
  distanceM: number | null
  durationMinutes: number | null
  transportLabel: string
  difficultyLabel: string
  checkinCount: number
  coverThumbUrl: string | null
  /** YYYY-MM-DD. */
  startDate: string | null
  endDate: string | null
  /** A user has offered the route. */
  contributed: boolean
  myProgress: 'finished' | 'in_progress' | null
}

export function normalizeActivityCard(value: unknown): ExploreActivityCard {
  const card = fieldsOf(value)
  return {
    id: plainText(card.id),
    name: plainText(card.name),
    tagline: plainText(card.tagline),
    city: textOrNull(card.city),
    endPlace: textOrNull(card.end_place),
    scope: textOrNull(card.scope) ?? 'city',
    scopeLabel: plainText(card.scope_label),
    activityType: plainText(card.activity_type),
    activityTypeLabel: plainText(card.activity_type_label),
    difficultyLabel: plainText(card.difficulty_label),
    durationMinutes: numberOrNull(card.recommended_duration_minutes),
    durationUnit: textOrNull(card.duration_unit),
    totalDistanceM: numberOrNull(card.total_distance_m),
    joinPolicy: textOrNull(card.join_policy) ?? 'open',
    joinPolicyLabel: plainText(card.join_policy_label),
    audienceTags: textsOf(card.audience_tags),
    isFeatured: card.is_featured === true,
    coverUrl: textOrNull(card.cover_url),
    coverThumbUrl: textOrNull(card.cover_thumb_url),
    routeCount: numberOrNull(card.route_count) ?? 0,
    checkinCount: numberOrNull(card.checkin_count) ?? 0,
    publishedAt: textOrNull(card.published_at),
    status: textOrNull(card.status) ?? 'published',
    statusLabel: plainText(card.status_label),
    startTime: textOrNull(card.start_time),
    endTime: textOrNull(card.end_time),
    registrationStartTime: textOrNull(card.registration_start_time),
    registrationEndTime: textOrNull(card.registration_end_time),
    participantLimit: numberOrNull(card.participant_limit),
  }
}

export function normalizeActivityDetail(value: unknown): ExploreActivityDetail {
  const activity = fieldsOf(value)
  return {
    ...normalizeActivityCard(activity),
    description: plainText(activity.description),
    notice: plainText(activity.notice),
    bestSeason: textOrNull(activity.best_season),
    bestTimeText: textOrNull(activity.best_time_text),
    transportLabel: plainText(activity.recommended_transport_label),
    safetyLevel: textOrNull(activity.safety_level) ?? 'normal',
    viaPlaces: textsOf(activity.via_places),
    registration: normalizeRegistration(activity.registration),
    routes: recordsOf(activity.routes).map(normalizeActivityRoute),
  }
}

const normalizeActivityRoute = (route: Fields): ActivityRoute => ({
  id: plainText(route.id),
  name: plainText(route.name),
  tagline: plainText(route.tagline),
  distanceM: numberOrNull(route.distance_m),
  durationMinutes: numberOrNull(route.estimated_duration_minutes),
  transportLabel: plainText(route.transport_mode_label),
  difficultyLabel: plainText(route.difficulty_label),
  checkinCount: numberOrNull(route.checkin_count) ?? 0,
  coverThumbUrl: textOrNull(route.cover_thumb_url),
  startDate: textOrNull(route.start_date),
  endDate: textOrNull(route.end_date),
  contributed: route.contributed === true,
  myProgress: oneOf<'finished' | 'in_progress', null>(route.my_progress, ['finished', 'in_progress'], null),
})
