/*
 * Reads the explore activities a user has joined, from the server or from a file on the device,
 * and derives how each one stands. Both sources go through `activityOf`, so the same defaults
 * apply to both and records without an id are dropped. `exploreGroupOf` sorts an activity into
 * ongoing, upcoming or ended, and the badge and the next-step line build on its result.
 */
import { ownFile } from '@/explore/ownFile'
import { AnswerError, apiRequest } from '@/server/apiRequest'
import { appConfig } from '@/server/appConfig'
import { type Fields, fieldsOf, isFields, numberOrNull, plainText, recordsOf, textOrNull } from '@/server/readers'
import { asSent } from '@/server/storedRecords'
import { timeOf } from '@/ui/texts/localTime'

/**
 * The field names are those of the server. A new field whose name here isn't just another spelling
 * of the server's needs a line in `storedActivityOf` too, or it is lost when read back from the
 * file.
 */
const activityOf = (record: Fields) => ({
  id: plainText(record.activity_id),
  name: textOrNull(record.name) ?? '探索活动',
  city: textOrNull(record.city),
  coverUrl: textOrNull(record.cover_thumb_url),
  status: plainText(record.status),
  startTime: textOrNull(record.start_time),
  endTime: textOrNull(record.end_time),
  resultsPublished: record.results_published === true,
  routeCount: numberOrNull(record.route_count) ?? 0,
  routesFinished: numberOrNull(record.routes_finished) ?? 0,
  /** The route that the user has begun and not finished. */
  inProgressRouteName: record.in_progress_route_id ? (textOrNull(record.in_progress_route_name) ?? '路线') : null,
})
/** An explore activity that the user has joined. */
export type MyExploreActivity = ReturnType<typeof activityOf>

const named = (activities: MyExploreActivity[]) => activities.filter(({ id }) => id !== '')

export const parseMyExploreActivities = (answer: unknown): MyExploreActivity[] =>
  named(recordsOf(fieldsOf(answer).activities).map(activityOf))

/** Rejects when the list didn't come: that is no empty one. */
export async function loadMyExploreActivities(token: string): Promise<MyExploreActivity[]> {
  const base = `${appConfig.exploreApiBaseUrl}/api/explore/v1`
  const answer = await apiRequest('/me/activities', { base, token })
  // An answer that reports success but holds no JSON object counts as a failure too, and isn't
  // taken for an empty list.
  if (!answer.ok || !isFields(answer.json)) throw new AnswerError('探索活动加载失败。', answer.status)
  return parseMyExploreActivities(answer.json)
}

/** Null after a failure. */
export const fetchMyExploreActivities = (token: string): Promise<MyExploreActivity[] | null> =>
  loadMyExploreActivities(token).catch(() => null)

export type ExploreGroup = 'ongoing' | 'upcoming' | 'ended'

/**
 * Status and published results outweigh the times: an activity with results is over even if its
 * end lies ahead. Otherwise it ends once `now` is past the end, and at that very moment it still
 * goes on. Without a start time it counts as ongoing, as one can set out at any time.
 */
export function exploreGroupOf(activity: MyExploreActivity, now: number): ExploreGroup {
  const start = timeOf(activity.startTime)
  const end = timeOf(activity.endTime)
  const isOver = activity.status === 'cancelled' || activity.status === 'finished' || activity.resultsPublished
  if (isOver || (end !== null && now > end)) return 'ended'
  return activity.status === 'in_progress' || start === null || now >= start ? 'ongoing' : 'upcoming'
}

const BADGES: Record<ExploreGroup, string> = { ended: '已结束', ongoing: '进行中', upcoming: '未开始' }

/**
 * A cancelled activity belongs to the 'ended' group, so its own badge has to be chosen before the
 * group is looked up.
 */
export const exploreBadge = (activity: MyExploreActivity, now: number): string =>
  activity.status === 'cancelled' ? '已取消' : BADGES[exploreGroupOf(activity, now)]

/**
 * The order of the cases matters: a route under way comes first, but not after the end. With 3
 * routes, 2 of them finished, the line reads "3 条路线 · 已走完 2 条" while it goes on and "已走完 2 / 3 条"
 * afterwards.
 */
export function exploreNextStep(activity: MyExploreActivity, now: number): string {
  const { routeCount, routesFinished, inProgressRouteName } = activity
  const hasEnded = exploreGroupOf(activity, now) === 'ended'
  if (!hasEnded && inProgressRouteName) return `${inProgressRouteName}走到一半 · 继续`
  if (routeCount === 0) return hasEnded ? '没有走过路线' : '路线准备中'
  if (hasEnded) return `已走完 ${routesFinished} / ${routeCount} 条`
  return routesFinished > 0 ? `${routeCount} 条路线 · 已走完 ${routesFinished} 条` : `${routeCount} 条路线`
}

/**
 * Turns a stored activity back into the server's form for `activityOf`. The three overrides come
 * after the spread because these names differ. The id of the route under way isn't stored, so its
 * name stands in: `activityOf` just asks whether there is one.
 */
const storedActivityOf = (stored: Fields): MyExploreActivity =>
  activityOf({
    ...asSent(stored),
    activity_id: stored.id,
    cover_thumb_url: stored.coverUrl,
    in_progress_route_id: stored.inProgressRouteName,
  })

/**
 * Characters that may not suit a file name become dashes, so 'lin/1' and 'lin-1' lead to the same
 * name. The name alone doesn't tell users apart, which is why the full id is handed over as well.
 * When `items` is no array, the file counts as having nothing.
 */
const fileOf = (userId: string) =>
  ownFile(
    userId,
    `ranvik-explore-trips-${userId.replace(/[^A-Za-z0-9._-]/g, '-').slice(0, 96)}`,
    ({ items }) => (Array.isArray(items) ? named(recordsOf(items).map(storedActivityOf)) : null),
    { hasCopies: true },
  )

/** What the user had joined when the server was last reached. */
export const loadCachedExploreTrips = async (userId: string): Promise<MyExploreActivity[]> =>
  (await fileOf(userId).load()) ?? []

/** After a failure the next answer of the server is stored. */
export const saveCachedExploreTrips = (userId: string, items: MyExploreActivity[]): Promise<void> =>
  fileOf(userId)
    .save(() => ({ items }))
    .catch(() => {})
