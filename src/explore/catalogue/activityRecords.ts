/*
 * Turns what the server sends about explore activities into records with camelCase fields and
 * settled fallbacks. The card is the base: the detail reads the same answer as a card first and
 * then adds its own fields, among them the registration and the routes, which in turn build on the
 * facts shared by all route lists. The exported types are taken from the return values, so
 * changing a field here changes it for every user of the type.
 */
import { normalizeRegistration } from '@/events/registration/registration'
import { type Fields, fieldsOf, numberOrNull, oneOf, plainText, recordsOf, textOrNull, textsOf } from '@/server/readers'
import { routeFacts } from './routeRecords'

// What everybody can read about explore activities. Times are ISO texts.

export function normalizeActivityCard(value: unknown) {
  // Takes unknown because it gets list entries as well as the body of a single activity.
  const card = fieldsOf(value)
  // Missing counts become 0, but a missing distance, duration or participantLimit stays null,
  // since none given is not the same as zero. Scope, joinPolicy and status fall back to their
  // usual values. A flag must be exactly true: 1 or "true" leaves isFeatured false.
  return {
    id: plainText(card.id),
    name: plainText(card.name),
    tagline: plainText(card.tagline),
    city: textOrNull(card.city),
    endPlace: textOrNull(card.end_place),
    /** "city" or "multi_city". */
    scope: textOrNull(card.scope) ?? 'city',
    scopeLabel: plainText(card.scope_label),
    /** Such as "self_drive". */
    activityType: plainText(card.activity_type),
    activityTypeLabel: plainText(card.activity_type_label),
    difficultyLabel: plainText(card.difficulty_label),
    durationMinutes: numberOrNull(card.recommended_duration_minutes),
    /** "day" where the duration is to be told in days. */
    durationUnit: textOrNull(card.duration_unit),
    totalDistanceM: numberOrNull(card.total_distance_m),
    /** "open", "approval" or "invite_only". */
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
export type ExploreActivityCard = ReturnType<typeof normalizeActivityCard>

export function normalizeActivityDetail(value: unknown) {
  const activity = fieldsOf(value)
  // The card fields are spread first, so a field of the same name added below would replace the
  // card's. Registration has rules of its own and is left to its own normalizer.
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
export type ExploreActivityDetail = ReturnType<typeof normalizeActivityDetail>

/**
 * Progress is narrowed to the two known words. Any other value, or none, becomes null, so a new
 * word from the server reads as no progress.
 */
const normalizeActivityRoute = (route: Fields) => ({
  ...routeFacts(route),
  coverThumbUrl: textOrNull(route.cover_thumb_url),
  /** A user has offered the route. */
  contributed: route.contributed === true,
  myProgress: oneOf<'finished' | 'in_progress', null>(route.my_progress, ['finished', 'in_progress'], null),
})
export type ActivityRoute = ReturnType<typeof normalizeActivityRoute>
