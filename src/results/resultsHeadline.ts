import { type TimeText, timeOf } from '@/ui/texts/localTime'
import { formatStageCode } from './resultFormats'
import type { GroupRank, ResultsOverviewEvent } from './resultRecords'

// What is new among the results, and which of them is the newest.

/**
 * A published result that can be seen or not. One that is published again, or that turns from preliminary to final, has
 * another key and is new once more.
 * @public
 */
export const resultSeenKey = (
  eventId: string,
  stageId: string | null,
  publishedAt: string | null,
  preliminary: boolean,
): string => [eventId, stageId ?? 'event', publishedAt ?? '', preliminary ? 'p' : 'f'].join('|')

const bestRank = (ranks: GroupRank[]): GroupRank | null => ranks.find(({ rank }) => rank !== null) ?? ranks[0] ?? null

/** What is out of an event, its total first. */
function publishedOf(event: ResultsOverviewEvent) {
  const { eventId, eventName } = event
  return [null, ...event.stages].flatMap((stage) => {
    const { state, result: value, groupRanks, preliminary, publishedAt } = stage ?? event
    if (state !== 'published' || !value) return []
    // Without a stage it is the total of the event.
    return [{ eventId, eventName, stage, value, rank: bestRank(groupRanks), preliminary, publishedAt }]
  })
}
type PublishedResult = ReturnType<typeof publishedOf>[number]

const stageIdOf = ({ stage }: PublishedResult): string | null => stage?.stageId ?? null

const keyOf = (result: PublishedResult): string =>
  resultSeenKey(result.eventId, stageIdOf(result), result.publishedAt, result.preliminary)

export const publishedResultKeys = (overview: ResultsOverviewEvent[]): string[] =>
  overview.flatMap(publishedOf).map(keyOf)

/** Null for what isn't published. */
export function currentResultKey(
  overview: ResultsOverviewEvent[],
  eventId: string,
  stageId: string | null,
): string | null {
  const results = overview.filter((event) => event.eventId === eventId).flatMap(publishedOf)
  const result = results.find((one) => stageIdOf(one) === stageId)
  return result ? keyOf(result) : null
}

/** Nothing is called new before the seen keys are known. */
export const unseenResultKeys = (overview: ResultsOverviewEvent[], seen: string[] | null): string[] =>
  seen ? publishedResultKeys(overview).filter((key) => !seen.includes(key)) : []

const pendingOf = ({ eventId, eventName, stages }: ResultsOverviewEvent) =>
  stages
    .filter(({ state }) => state === 'unpublished')
    .map((stage) => ({ eventId, eventName, stage, finishedAt: stage.finishedAt, lockedMessage: stage.lockedMessage }))

const msOf = (text: TimeText): number => timeOf(text) ?? 0

/** When a stage and the total come out together, the stage is the news. */
const isNewer = (one: PublishedResult, other: PublishedResult): boolean =>
  one.stage ? msOf(one.publishedAt) >= msOf(other.publishedAt) : msOf(one.publishedAt) > msOf(other.publishedAt)

export function pickResultsHeadline(overview: ResultsOverviewEvent[]) {
  const latest = overview
    .flatMap(publishedOf)
    .reduce<PublishedResult | null>((newest, one) => (newest && !isNewer(one, newest) ? newest : one), null)
  /** The stage that was finished last and waits for its publication. */
  const [pending = null] = overview
    .flatMap(pendingOf)
    .sort((one, other) => msOf(other.finishedAt) - msOf(one.finishedAt))
  const pendingIsNewer = pending !== null && latest !== null && msOf(pending.finishedAt) > msOf(latest.publishedAt)
  return { latest, pending, pendingIsNewer }
}
export type ResultsHeadline = ReturnType<typeof pickResultsHeadline>

export function pickEventLastResult(overview: ResultsOverviewEvent[], eventId: string) {
  const { latest } = pickResultsHeadline(overview.filter((event) => event.eventId === eventId))
  if (!latest) return null
  const { stage, value, rank, preliminary } = latest
  return {
    eventId,
    stageId: stageIdOf(latest),
    label: stage ? `${formatStageCode(stage)} ${stage.stageName}`.trim() : '活动总成绩',
    value,
    rank,
    preliminary,
    seenKey: keyOf(latest),
  }
}

export type EventLastResult = NonNullable<ReturnType<typeof pickEventLastResult>>

export function isLastResultUnseen(
  overview: ResultsOverviewEvent[],
  eventId: string | null,
  seen: string[] | null,
): boolean {
  if (eventId === null || seen === null) return false
  const last = pickEventLastResult(overview, eventId)
  return last !== null && !seen.includes(last.seenKey)
}

const MINUTE_MS = 60_000
const DAYS_COUNTED = 3

export function describeFinishedAgo(finishedAt: string | null, now: number): string | null {
  const finished = timeOf(finishedAt)
  if (finished === null) return null
  const minutes = Math.max(0, Math.floor((now - finished) / MINUTE_MS))
  if (minutes < 1) return '刚刚跑完'
  if (minutes < 60) return `跑完 ${minutes} 分钟`
  const hours = Math.floor(minutes / 60)
  if (hours < 24) return `跑完 ${hours} 小时`
  const days = Math.floor(hours / 24)
  if (days <= DAYS_COUNTED) return `跑完 ${days} 天`
  const date = new Date(finished)
  return `${date.getMonth() + 1} 月 ${date.getDate()} 日跑完`
}

export function describeEventProgress({ stages }: ResultsOverviewEvent): string {
  const total = '活动总成绩'
  if (stages.length === 0) return total
  const published = stages.filter((stage) => stage.state === 'published').length
  if (published === stages.length) return `${total} · ${stages.length} 段全部公布`
  return `${total} · ${published} / ${stages.length} 段已公布`
}
