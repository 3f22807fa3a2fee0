import { jsonFile } from '@/platform/storage/jsonFile'
import { AnswerError, apiRequest } from '@/server/apiRequest'
import { appConfig } from '@/server/appConfig'
import { type Fields, fieldsOf, isFields, numberOrNull, plainText, recordsOf, textOrNull } from '@/server/readers'
import { recordForms } from '@/server/storedRecords'
import { timeOf } from '@/ui/texts/localTime'

/** The names of the fields on the wire; the phone's own file has them as they are. */
const WIRE_KEYS = {
  id: 'activity_id',
  name: 'name',
  city: 'city',
  coverUrl: 'cover_thumb_url',
  status: 'status',
  startTime: 'start_time',
  endTime: 'end_time',
  resultsPublished: 'results_published',
  routeCount: 'route_count',
  routesFinished: 'routes_finished',
  inProgressRouteName: 'in_progress_route_name',
}

const readActivity = (value: (field: keyof typeof WIRE_KEYS) => unknown) => ({
  id: plainText(value('id')),
  name: textOrNull(value('name')) ?? '探索活动',
  city: textOrNull(value('city')),
  coverUrl: textOrNull(value('coverUrl')),
  status: plainText(value('status')),
  startTime: textOrNull(value('startTime')),
  endTime: textOrNull(value('endTime')),
  resultsPublished: value('resultsPublished') === true,
  routeCount: numberOrNull(value('routeCount')) ?? 0,
  routesFinished: numberOrNull(value('routesFinished')) ?? 0,
  /** The route that the user has begun and not finished. */
  inProgressRouteName: textOrNull(value('inProgressRouteName')),
})
/** An explore activity that the user has joined. */
export type MyExploreActivity = ReturnType<typeof readActivity>

function fromWire(record: Fields): MyExploreActivity {
  const activity = readActivity((field) => record[WIRE_KEYS[field]])
  const inProgressRouteName = record.in_progress_route_id ? (activity.inProgressRouteName ?? '路线') : null
  return { ...activity, inProgressRouteName }
}

const named = (activities: MyExploreActivity[]) => activities.filter(({ id }) => id !== '')

export const parseMyExploreActivities = (answer: unknown): MyExploreActivity[] =>
  named(recordsOf(fieldsOf(answer).activities).map(fromWire))

/** Rejects when the list didn't come: that is no empty one. */
export async function loadMyExploreActivities(token: string): Promise<MyExploreActivity[]> {
  const base = `${appConfig.exploreApiBaseUrl}/api/explore/v1`
  const answer = await apiRequest('/me/activities', { base, token })
  if (!answer.ok || !isFields(answer.json)) throw new AnswerError('探索活动加载失败。', answer.status)
  return parseMyExploreActivities(answer.json)
}

/** Null after a failure. */
export const fetchMyExploreActivities = (token: string): Promise<MyExploreActivity[] | null> =>
  loadMyExploreActivities(token).catch(() => null)

export type ExploreGroup = 'ongoing' | 'upcoming' | 'ended'

export function exploreGroupOf(activity: MyExploreActivity, now: number): ExploreGroup {
  const start = timeOf(activity.startTime)
  const end = timeOf(activity.endTime)
  const isOver = activity.status === 'cancelled' || activity.status === 'finished' || activity.resultsPublished
  if (isOver || (end !== null && now > end)) return 'ended'
  return activity.status === 'in_progress' || start === null || now >= start ? 'ongoing' : 'upcoming'
}

const BADGES: Record<ExploreGroup, string> = { ended: '已结束', ongoing: '进行中', upcoming: '未开始' }

export const exploreBadge = (activity: MyExploreActivity, now: number): string =>
  activity.status === 'cancelled' ? '已取消' : BADGES[exploreGroupOf(activity, now)]

export function exploreNextStep(activity: MyExploreActivity, now: number): string {
  const { routeCount, routesFinished, inProgressRouteName } = activity
  const hasEnded = exploreGroupOf(activity, now) === 'ended'
  if (!hasEnded && inProgressRouteName) return `${inProgressRouteName}走到一半 · 继续`
  if (routeCount === 0) return hasEnded ? '没有走过路线' : '路线准备中'
  if (hasEnded) return `已走完 ${routesFinished} / ${routeCount} 条`
  return routesFinished > 0 ? `${routeCount} 条路线 · 已走完 ${routesFinished} 条` : `${routeCount} 条路线`
}

const forms = recordForms(1)

function parseStored(value: unknown) {
  const { userId, items } = fieldsOf(forms.read(value))
  if (!Array.isArray(items)) return null
  return {
    version: forms.latest,
    userId: plainText(userId),
    items: named(recordsOf(items).map((one) => readActivity((f) => one[f]))),
  }
}

/** Two users' names may come out alike, so the file says whose it is. */
const fileOf = (userId: string) =>
  jsonFile(`ranvik-explore-trips-${userId.replace(/[^A-Za-z0-9._-]/g, '-').slice(0, 96)}.json`, parseStored, {
    hasCopies: true,
  })

/** What the user had joined when the server was last reached. */
export async function loadCachedExploreTrips(userId: string): Promise<MyExploreActivity[]> {
  const stored = await fileOf(userId).load()
  return stored?.userId === userId ? stored.items : []
}

export async function saveCachedExploreTrips(userId: string, items: MyExploreActivity[]): Promise<void> {
  // After a failure the next answer of the server is stored.
  await fileOf(userId)
    .save({ version: forms.latest, userId, items })
    .catch(() => {})
}
