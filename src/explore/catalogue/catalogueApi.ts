/*
 * Fetches the public explore catalogue: the list of activities, one activity and one route. All
 * three go through one helper, which makes the request, tells a missing record from a failed load
 * and hands the JSON to a reader. Callers get a normalized record or an AnswerError, never null.
 */
import { type Question, RARELY_MS } from '@/server/answers'
import { AnswerError, apiRequest } from '@/server/apiRequest'
import { appConfig } from '@/server/appConfig'
import { isNotFound } from '@/server/meaning'
import { type Fields, fieldsOf, recordsOf } from '@/server/readers'
import { timeOf } from '@/ui/texts/localTime'
import {
  type ExploreActivityCard,
  type ExploreActivityDetail,
  normalizeActivityCard,
  normalizeActivityDetail,
} from './activityRecords'
import { type ExploreRouteDetail, normalizeRouteDetail } from './routeRecords'

type Token = string | null | undefined

/**
 * The reader may return null to refuse an answer that arrived but is of no use.
 */
async function fetchPublic<T>(path: string, token: Token, notFound: string, read: (json: Fields) => T | null) {
  const answer = await apiRequest(path, {
    base: `${appConfig.exploreApiBaseUrl}/api/explore/v1/public`,
    token,
    isForGuests: true,
  })
  // Comes before the general check, which would otherwise hide the more telling message.
  if (isNotFound(answer)) throw new AnswerError(notFound, answer.status)
  // A failed answer, an empty body and a refusal by the reader all end as null and share the one
  // error below.
  const record = answer.ok && answer.json !== null ? read(fieldsOf(answer.json)) : null
  if (record === null) throw new AnswerError('加载失败，请稍后重试。', answer.status)
  return record
}

/**
 * An empty city asks for the whole list, just as no city does.
 */
export const fetchExploreActivities = (city?: string): Promise<ExploreActivityCard[]> =>
  fetchPublic(
    `/activities${city ? `?city=${encodeURIComponent(city)}` : ''}`,
    null,
    '没有找到探索活动。',
    ({ activities }) => recordsOf(activities).map(normalizeActivityCard),
  )

/** The catalogue, as everybody sees it. */
export const EXPLORE_ACTIVITIES: Question<ExploreActivityCard[]> = {
  key: 'explore-activities',
  whose: null,
  // Wrapped in a function without parameters, so nothing the caller passes can end up as the city.
  load: () => fetchExploreActivities(),
  moments: (activities) =>
    activities.flatMap((one) => [one.registrationStartTime, one.registrationEndTime].map(timeOf)),
  everyMs: RARELY_MS,
}

/** With a token the activity tells how the user stands to it. */
export const fetchExploreActivity = (activityId: string, token?: Token): Promise<ExploreActivityDetail> =>
  fetchPublic(`/activities/${encodeURIComponent(activityId)}`, token, '这个活动不存在或还没公开。', (activity) =>
    activity.id ? normalizeActivityDetail(activity) : null,
  )

/**
 * The id is encoded to stay a single path segment. An answer without an id counts as a failed
 * load.
 */
export const fetchExploreRoute = (routeId: string, token?: Token): Promise<ExploreRouteDetail> =>
  fetchPublic(`/routes/${encodeURIComponent(routeId)}`, token, '这条路线不存在或还没公开。', (route) =>
    route.id ? normalizeRouteDetail(route) : null,
  )
