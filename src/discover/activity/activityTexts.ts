/*
 * Turns an activity card and its race timing into the short Chinese texts of an activity's page.
 * The two exported builders that take a timing branch on its phase, which the caller has already
 * worked out, so nothing here reads the clock. Missing parts are kept as falsy values until the
 * last moment and filtered out before joining, so they leave no stray separators.
 */
import { dateRange, shortDate } from '@/events/eventFormats'
import { type RaceTiming, registrationHint } from '@/events/eventGroups'
import type { ExploreActivityCard } from '@/explore/catalogue/activityRecords'
import { ofTable } from '@/server/readers'

// What an activity's page says of its time, its place and the way to take part.

const joined = (parts: (string | null | false)[]): string => parts.filter(Boolean).join(' · ')

/**
 * The start decides: without a start text there is no span, and a start with no end reads as
 * open-ended.
 */
function activitySpan({ startTime, endTime }: Pick<ExploreActivityCard, 'startTime' | 'endTime'>): string | null {
  if (startTime && endTime) return dateRange(startTime, endTime)
  const start = shortDate(startTime)
  return start && `${start} 起 · 长期开放`
}

/**
 * An end place equal to the city is dropped: 上海 and 杭州 give "上海 → 杭州", 上海 twice gives "上海".
 */
export const activityPlace = ({ city, endPlace }: Pick<ExploreActivityCard, 'city' | 'endPlace'>): string =>
  [city, endPlace !== city && endPlace].filter(Boolean).join(' → ')

const POLICIES: Record<string, { title: string; body: string }> = {
  open: { title: '随时出发', body: '直接加入 · App 内参加即将开放' },
  approval: { title: '报名即将开放', body: '需要审核 · 开放后在这里报名' },
  invite_only: { title: '仅限受邀参加', body: '仅邀请加入' },
}

/**
 * A policy outside the table gets the texts of open, so takingPart has a title and a body for it
 * too.
 */
const policyOf = (joinPolicy: string) =>
  ofTable(POLICIES, joinPolicy) ?? { title: '随时出发', body: POLICIES.open?.body ?? '' }

export interface ActivityBanner {
  title: string
  body: string
  tone: 'ok' | 'warn' | 'muted'
}

export function activityBanner(activity: ExploreActivityCard, timing: RaceTiming): ActivityBanner | null {
  const span = activitySpan(activity)
  const { participantLimit: limit, registrationEndTime } = activity
  // Without a limit this is false, which joined drops and the last return turns into an empty
  // body.
  const most = limit !== null && `限 ${limit} 人`
  if (timing.phase === 'registering') {
    const closes = shortDate(registrationEndTime)
    return {
      title: timing.daysLeft === null ? '报名中' : `报名中 · 还剩 ${timing.daysLeft} 天`,
      body: joined([closes && `截止 ${closes}`, span && `活动 ${span}`, most]),
      tone: 'warn',
    }
  }
  if (timing.phase === 'ended') return { title: '已结束', body: span ? `活动 ${span}` : '', tone: 'muted' }
  // Null means that there is nothing to announce: the phase is neither registering nor ended, and
  // no span is known.
  return span ? { title: `活动时间 · ${span}`, body: most || '', tone: 'ok' } : null
}

/** For an activity that tells nothing of the user's registration. */
export function takingPart({ joinPolicy }: ExploreActivityCard, timing: RaceTiming): { title: string; body: string } {
  if (timing.phase === 'ended') return { title: '活动已结束', body: '感谢关注，下一次见' }
  const policy = policyOf(joinPolicy)
  return timing.phase === 'registering' ? { title: registrationHint(timing), body: policy.body } : policy
}
