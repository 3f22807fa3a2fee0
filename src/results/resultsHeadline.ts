import { type TimeText, timeOf } from '@/ui/texts/localTime'
import { formatStageCode } from './resultFormats'
import type { GroupRank, ResultsOverviewEvent, ResultsOverviewStage, ResultValue } from './resultRecords'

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

type Entry = ResultsOverviewEvent | ResultsOverviewStage
type WithResult = { result: ResultValue }

const isOut = <T extends Entry>(entry: T): entry is T & WithResult =>
  entry.state === 'published' && entry.result !== null

const keyOf = (eventId: string, stageId: string | null, { publishedAt, preliminary }: Entry) =>
  resultSeenKey(eventId, stageId, publishedAt, preliminary)

export const publishedResultKeys = (overview: ResultsOverviewEvent[]): string[] =>
  overview.flatMap((event) => [
    ...(isOut(event) ? [keyOf(event.eventId, null, event)] : []),
    ...event.stages.filter(isOut).map((stage) => keyOf(event.eventId, stage.stageId, stage)),
  ])

/** Null for what isn't published. */
export function currentResultKey(
  overview: ResultsOverviewEvent[],
  eventId: string,
  stageId: string | null,
): string | null {
  const event = overview.find((one) => one.eventId === eventId)
  const entry = stageId === null ? event : event?.stages.find((stage) => stage.stageId === stageId)
  return entry && isOut(entry) ? keyOf(eventId, stageId, entry) : null
}

/** Nothing is called new before the seen keys are known. */
export const unseenResultKeys = (overview: ResultsOverviewEvent[], seen: string[] | null): string[] =>
  seen ? publishedResultKeys(overview).filter((key) => !seen.includes(key)) : []

interface LatestResult {
  eventId: string
  eventName: string
  /** Null for the total of the event. */
  stage: ResultsOverviewStage | null
  value: ResultValue
  rank: GroupRank | null
  preliminary: boolean
  publishedAt: string | null
}

interface PendingResult {
  eventId: string
  eventName: string
  stage: ResultsOverviewStage
  finishedAt: string | null
  lockedMessage: string | null
}

export interface ResultsHeadline {
  latest: LatestResult | null
  /** The stage that was finished last and waits for its publication. */
  pending: PendingResult | null
  pendingIsNewer: boolean
}

const bestRank = (ranks: GroupRank[]): GroupRank | null => ranks.find(({ rank }) => rank !== null) ?? ranks[0] ?? null

const msOf = (text: TimeText): number => timeOf(text) ?? 0

export function pickResultsHeadline(overview: ResultsOverviewEvent[]): ResultsHeadline {
  let latest: LatestResult | null = null
  let pending: PendingResult | null = null
  const take = (event: ResultsOverviewEvent, stage: ResultsOverviewStage | null, entry: Entry & WithResult) => {
    const { eventId, eventName } = event
    const { result: value, preliminary, publishedAt, groupRanks } = entry
    latest = { eventId, eventName, stage, value, rank: bestRank(groupRanks), preliminary, publishedAt }
  }

  for (const event of overview) {
    if (isOut(event) && (!latest || msOf(event.publishedAt) > msOf((latest as LatestResult).publishedAt))) {
      take(event, null, event)
    }
    for (const stage of event.stages) {
      if (isOut(stage)) {
        // Of a stage and a total that came out together, the stage is the news.
        if (!latest || msOf(stage.publishedAt) >= msOf((latest as LatestResult).publishedAt)) take(event, stage, stage)
      } else if (stage.state === 'unpublished') {
        const { finishedAt, lockedMessage } = stage
        if (!pending || msOf(finishedAt) > msOf((pending as PendingResult).finishedAt)) {
          pending = { eventId: event.eventId, eventName: event.eventName, stage, finishedAt, lockedMessage }
        }
      }
    }
  }
  return { latest, pending, pendingIsNewer: isNewer(pending, latest) }
}

const isNewer = (pending: PendingResult | null, latest: LatestResult | null): boolean =>
  pending !== null && latest !== null && msOf(pending.finishedAt) > msOf(latest.publishedAt)

export interface EventLastResult {
  eventId: string
  stageId: string | null
  label: string
  value: ResultValue
  rank: GroupRank | null
  preliminary: boolean
  seenKey: string
}

export function pickEventLastResult(overview: ResultsOverviewEvent[], eventId: string): EventLastResult | null {
  const { latest } = pickResultsHeadline(overview.filter((event) => event.eventId === eventId))
  if (!latest) return null
  const { stage, value, rank, preliminary, publishedAt } = latest
  const stageId = stage?.stageId ?? null
  return {
    eventId,
    stageId,
    label: stage ? `${formatStageCode(stage)} ${stage.stageName}`.trim() : '活动总成绩',
    value,
    rank,
    preliminary,
    seenKey: resultSeenKey(eventId, stageId, publishedAt, preliminary),
  }
}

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
