/*
 * Fetches public explore activities and routes and turns the server's snake_case JSON into typed
 * records. Requests run through `fetchPublic`, which settles status and errors and hands the body
 * to a reader; the readers pass it to the normalizers. These give each field a defined value, so
 * that a missing one becomes an empty text, null, a default or an empty list.
 */
import { normalizeRegistration, type Registration } from '@/events/registration/registration'
import { apiRequest } from '@/server/apiRequest'
import { appConfig } from '@/server/appConfig'
import { type Fields, fieldsOf, numberOrNull, oneOf, plainText, recordsOf, textOrNull, textsOf } from '@/server/readers'
import { normalizePointTexts, type PointTexts } from './pointRecords'

// What everybody can read about explore activities and their routes. Times are ISO texts.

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
  /**
   * Null means that no duration is known, which is not the same as 0.
   */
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
  /**
   * Unlike distance and duration, a missing count is read as 0.
   */
  routeCount: number
  checkinCount: number
  publishedAt: string | null
  /**
   * Taken as 'published' where the server leaves it out.
   */
  status: string
  statusLabel: string
  startTime: string | null
  endTime: string | null
  registrationStartTime: string | null
  registrationEndTime: string | null
  participantLimit: number | null
}

/**
 * What only the detail answer is read for; the card's fields are filled by the same normalizer as
 * in the list.
 */
export interface ExploreActivityDetail extends ExploreActivityCard {
  description: string
  notice: string
  bestSeason: string | null
  bestTimeText: string | null
  /**
   * Read from `recommended_transport_label`, whereas routes take theirs from
   * `transport_mode_label`.
   */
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
  /** By a user. */
  contributed: boolean
  /**
   * Null also for a value other than these two, so callers need not handle unknown ones.
   */
  myProgress: 'finished' | 'in_progress' | null
}

export interface ExploreRouteDetail {
  id: string
  activityId: string
  activityName: string
  name: string
  tagline: string
  highlights: string[]
  audienceText: string
  takeawayText: string
  /**
   * Rows with an empty value are left out; an empty label is kept.
   */
  practicalInfo: { label: string; value: string }[]
  notice: string
  transportLabel: string
  difficultyLabel: string
  durationMinutes: number | null
  distanceM: number | null
  checkinCount: number
  startDate: string | null
  endDate: string | null
  contributorName: string | null
  photoEnabled: boolean
  /** A rich-text document, as it was sent. */
  descriptionDoc: unknown
  gallery: RouteImage[]
  coverUrl: string | null
  /** The document names them by these keys. */
  inlineImages: Record<string, RouteImage>
  points: RoutePoint[]
}

export interface RouteImage {
  id: string
  caption: string | null
  credit: string | null
  width: number | null
  height: number | null
  /**
   * Falls back to the medium size, as `thumbUrl` does; null only if neither is given.
   */
  largeUrl: string | null
  thumbUrl: string | null
}

export interface RoutePoint extends PointTexts {
  categoryLabel: string | null
  pointKey: string | null
  /**
   * Latitude and longitude are read independently, so one may be null without the other; check
   * both before placing the point.
   */
  lat: number | null
  lng: number | null
}

/**
 * Takes whatever the server sent. The enumerated texts are passed on unchecked, so a value not
 * named in the interface can come through; defaults stand in only where there is no text.
 * `isFeatured` needs the boolean true itself: 1 or "true" give false.
 */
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

/**
 * Spreads the card first and adds the detail on top, so a field added to the card reaches the
 * detail by itself. Here too a missing list of routes gives no error but an empty one.
 */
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

/**
 * One route as listed within an activity. Its duration comes from `estimated_duration_minutes`,
 * not from the `recommended_duration_minutes` of the activity. `contributed` is true only for the
 * boolean true.
 */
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

/**
 * Reads the full route. Empty highlights and practical rows without a value are dropped here, so
 * that a view gets no blank entries. The rich-text document goes through unread, with null where
 * it is missing; its pictures are normalized apart from it.
 */
export function normalizeRouteDetail(value: unknown): ExploreRouteDetail {
  const route = fieldsOf(value)
  // The images come as an object, not a list. Its keys are carried over unchanged, because the
  // document refers to the pictures by them.
  const images = Object.entries(fieldsOf(route.inline_images))
  return {
    id: plainText(route.id),
    activityId: plainText(route.activity_id),
    activityName: plainText(route.activity_name),
    name: plainText(route.name),
    tagline: plainText(route.tagline),
    highlights: textsOf(route.highlights).filter(Boolean),
    audienceText: plainText(route.audience_text),
    takeawayText: plainText(route.takeaway_text),
    practicalInfo: recordsOf(route.practical_info)
      .map((row) => ({ label: plainText(row.label), value: plainText(row.value) }))
      .filter(({ value }) => value !== ''),
    notice: plainText(route.notice),
    transportLabel: plainText(route.transport_mode_label),
    difficultyLabel: plainText(route.difficulty_label),
    durationMinutes: numberOrNull(route.estimated_duration_minutes),
    distanceM: numberOrNull(route.distance_m),
    checkinCount: numberOrNull(route.checkin_count) ?? 0,
    startDate: textOrNull(route.start_date),
    endDate: textOrNull(route.end_date),
    contributorName: textOrNull(route.contributor_name),
    photoEnabled: route.photo_enabled === true,
    descriptionDoc: route.description_doc ?? null,
    gallery: recordsOf(route.gallery).map(normalizeImage),
    coverUrl: textOrNull(route.cover_url),
    inlineImages: Object.fromEntries(images.map(([key, image]) => [key, normalizeImage(fieldsOf(image))])),
    points: recordsOf(route.points).map((point) => ({
      ...normalizePointTexts(point),
      categoryLabel: textOrNull(point.category_label),
      pointKey: textOrNull(point.point_key),
      lat: numberOrNull(point.lat),
      lng: numberOrNull(point.lng),
    })),
  }
}

/**
 * Serves the gallery and the inline images alike. If only a medium size is sent, `largeUrl` and
 * `thumbUrl` hold the same address.
 */
const normalizeImage = (image: Fields): RouteImage => ({
  id: plainText(image.id),
  caption: textOrNull(image.caption),
  credit: textOrNull(image.credit),
  width: numberOrNull(image.width),
  height: numberOrNull(image.height),
  largeUrl: textOrNull(image.large_url) ?? textOrNull(image.medium_url),
  thumbUrl: textOrNull(image.thumb_url) ?? textOrNull(image.medium_url),
})

type Token = string | null | undefined

/**
 * The common path of the three fetchers: it returns a record or throws an `Error` with a text to
 * show. `read` answers null for a body it can't use, which ends in the same general error as a
 * failed request.
 */
async function fetchPublic<T>(path: string, token: Token, notFound: string, read: (json: Fields) => T | null) {
  const answer = await apiRequest(path, { base: `${appConfig.exploreApiBaseUrl}/api/explore/v1/public`, token })
  // Checked before the rest, since a 404 has a message of its own that names what wasn't found.
  if (answer.status === 404) throw new Error(notFound)
  // `read` runs only for a successful answer with a body. An empty list isn't null, so a city
  // without activities gives `[]` and no error.
  const record = answer.ok && answer.json !== null ? read(fieldsOf(answer.json)) : null
  if (record === null) throw new Error('加载失败，请稍后重试。')
  return record
}

/**
 * Sends no token, so the list is asked for without a user. An absent or empty city leaves the
 * query out; otherwise it is encoded, so that "a b" becomes `?city=a%20b`.
 */
export const fetchExploreActivities = (city?: string): Promise<ExploreActivityCard[]> =>
  fetchPublic(
    `/activities${city ? `?city=${encodeURIComponent(city)}` : ''}`,
    null,
    '没有找到探索活动。',
    ({ activities }) => recordsOf(activities).map(normalizeActivityCard),
  )

/** With a token the activity tells how the user stands to it. */
export const fetchExploreActivity = (activityId: string, token?: Token): Promise<ExploreActivityDetail> =>
  fetchPublic(`/activities/${encodeURIComponent(activityId)}`, token, '这个活动不存在或还没公开。', (activity) =>
    activity.id ? normalizeActivityDetail(activity) : null,
  )

/**
 * Works as for an activity: a successful answer without an id is refused, because the normalizer
 * would otherwise make an empty-looking route of it.
 */
export const fetchExploreRoute = (routeId: string, token?: Token): Promise<ExploreRouteDetail> =>
  fetchPublic(`/routes/${encodeURIComponent(routeId)}`, token, '这条路线不存在或还没公开。', (route) =>
    route.id ? normalizeRouteDetail(route) : null,
  )
