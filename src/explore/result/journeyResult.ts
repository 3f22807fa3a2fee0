import {
  checkedKeys,
  doneTaskKeys,
  failedCount,
  isKeptOut,
  type PendingCounts,
  pendingCounts,
  scopeOf,
} from '../journey/journeyCounts'
import type { LocalJourney } from '../journey/localJourney'
import type { ExplorePhoto } from '../photos/explorePhoto'
import { elapsedMs, forecastFinish, progressOf } from '../trip/completion'
import type { ExploreTrip } from '../trip/exploreTrip'
import type { MissingItem, ServerJourney } from '../trip/serverJourney'
import { stampsOf } from '../trip/targets'
import { boardGapLine, boardLine, formatClock, formatKm } from '../trip/tripTexts'

// What a finished journey came to: as the server counted it, or by the phone's own estimate until then.

export function ofPhone(trip: ExploreTrip, journey: LocalJourney, server: ServerJourney | null) {
  if (!journey.finish) return null
  return {
    trip,
    checked: checkedKeys(journey),
    done: doneTaskKeys(journey),
    startedAt: journey.startedAt,
    finishedAt: journey.finish.at,
    pausedMs: journey.pausedMs,
    walkedM: journey.walkedM,
    /** The files of the photos that were taken on the way with this phone. */
    photoPlaces: new Set(journey.media.map(({ localUri }) => localUri)),
    /** The farthest place on the way that the phone has seen. */
    reachedM: journey.reached?.alongM ?? 0,
    /** Nothing of the journey was sent: there is only the phone's own count. */
    isPrivate: scopeOf(journey) === 'none',
    server,
    pending: pendingCounts(journey),
    /** Parts that the server won't have, while it takes the others. */
    refused: failedCount({ ...journey, refusal: null }),
    issue: journey.syncIssue,
    /** Why the server won't have the journey at all. */
    refusal: journey.refusal,
    /** The server hasn't even begun it. */
    isKeptOut: isKeptOut(journey),
  }
}
/** The journey behind a result, from the phone or from the server. */
export type FinishedJourney = NonNullable<ReturnType<typeof ofPhone>>

const keysWith = (items: readonly { pointKey: string; status: string }[], status: string) =>
  new Set(items.filter((item) => item.status === status).map(({ pointKey }) => pointKey))

export function ofServer(trip: ExploreTrip, server: ServerJourney): FinishedJourney {
  const startedAt = Date.parse(server.startedAt) || 0
  return {
    trip,
    checked: keysWith(server.checkins, 'valid'),
    done: keysWith(server.taskResults, 'done'),
    startedAt,
    finishedAt: Date.parse(server.endedAt ?? '') || startedAt,
    pausedMs: server.pausedSeconds * 1000,
    walkedM: server.distanceM,
    photoPlaces: new Set(),
    reachedM: 0,
    isPrivate: server.uploadScope === 'none',
    server,
    pending: pendingCounts(null),
    refused: 0,
    issue: null,
    refusal: null,
    isKeptOut: false,
  }
}

/** How far along its way a journey that wasn't completed has come. */
const cameToM = ({ trip, checked, reachedM }: FinishedJourney): number =>
  Math.max(reachedM, ...trip.points.map(({ pointKey, alongM }) => (checked.has(pointKey) ? (alongM ?? 0) : 0)))

const waitWord = ({ issue }: Pick<FinishedJourney, 'issue'>) => (issue === 'offline' ? '联网后' : '上传完')

export const waitsFor = (journey: Pick<FinishedJourney, 'issue'>, what: string): string => waitWord(journey) + what

export function resultOf(journey: FinishedJourney) {
  const { trip, checked, done, server, isPrivate } = journey
  const official = server?.status === 'finished' && !isPrivate ? server : null
  const forecast = forecastFinish(trip, checked, done)
  const progress = progressOf(trip, checked, done)
  const lastedMs =
    typeof official?.durationSeconds === 'number'
      ? official.durationSeconds * 1000
      : elapsedMs({ ...journey, pausedAt: null, now: journey.finishedAt })
  const completed = official ? official.completed === true : forecast.complete
  const score = `${official?.score ?? forecast.score} / ${official?.fullScore ?? forecast.full}`
  const { requiredChecked, requiredTotal } = progress
  return {
    /** The server's record, once it has scored the journey. */
    official,
    completed,
    /** Up to here the map shows the route as driven. */
    drivenM: completed ? trip.distanceM : cameToM(journey),
    reason: official ? official.completedReason : forecast.reasons.join('；') || null,
    missed: official?.missed ?? forecast.missing,
    tiles: [
      { label: isPrivate ? '得分（只在手机上）' : official ? '得分' : '得分（估算）', value: score },
      rankTile(journey, official),
      {
        label: '打卡 · 必打卡',
        value: `${progress.checked} / ${progress.total}${requiredTotal > 0 ? ` · ${requiredChecked} / ${requiredTotal}` : ''}`,
      },
      {
        label: '用时 · 里程',
        value: `${formatClock(lastedMs).slice(0, -3)} · ${formatKm(official?.distanceM || journey.walkedM)}km`,
      },
    ],
  }
}

function rankTile(journey: FinishedJourney, official: ServerJourney | null): { label: string; value: string } {
  const { rank, rankTotal, rankOfficial } = official ?? {}
  if (rank) {
    const value = rankTotal ? `第 ${rank} / ${rankTotal}` : `第 ${rank}`
    return { label: `名次（${rankOfficial ? '正式' : '初步'}）`, value }
  }
  const isUnranked = journey.isPrivate || !journey.trip.completion.ranked
  return { label: '名次', value: isUnranked ? '不排名次' : official ? '暂无名次' : waitsFor(journey, '出') }
}

export const missedText = (missed: readonly MissingItem[]): string =>
  missed
    .map(
      ({ name, what, required, value }) =>
        `${name}${what === 'task' ? '的任务' : ''}（${required ? '必，' : ''}+${value} 分）`,
    )
    .join('、')

export const collectedStamps = ({ trip, checked }: FinishedJourney) =>
  stampsOf(trip).filter(({ pointKey }) => checked.has(pointKey))

/** What the journey brought beyond its score; null when there is nothing to tell. */
export function growthLines(
  journey: FinishedJourney,
  official: ServerJourney | null,
  xp: number,
): [string, string] | null {
  const collected = collectedStamps(journey).length
  if (collected === 0 && xp <= 0 && !official?.board) return null
  const fresh = official?.stamps.filter((stamp) => stamp.new).length ?? 0
  let stamps = collected > 0 ? `收集到 ${collected} 枚邮戳` : ''
  if (official) {
    const { length } = official.stamps
    stamps = fresh > 0 ? `新邮戳 ${fresh} 枚` : length > 0 ? `邮戳 ${length} 枚` : ''
  }
  const { board, stampBook } = official ?? {}
  const details = [
    board && boardLine(board),
    board && boardGapLine(board),
    stampBook && `${stampBook.city}邮戳 ${stampBook.collected} / ${stampBook.total}`,
  ]
  const growth = [xp > 0 && `+${xp} 探索值`, stamps].filter(Boolean).join(' · ')
  return [growth || '这一趟已记下', details.filter(Boolean).join(' · ')]
}

export function pendingText({ points, photos, records }: PendingCounts): string {
  const parts = [
    points > 0 && `${points} 个轨迹点`,
    photos > 0 && `${photos} 张照片`,
    records > 0 && `${records} 条记录`,
  ]
  return parts.filter(Boolean).join('、') || '数据'
}

const AFTER_FINISH_MS = 60_000

/**
 * The photos of a journey. The last one may be taken just after the finish. Where the phone's clock was set on the way,
 * their times say nothing, and the journey's own list counts.
 */
export const photosOf = (
  { trip, startedAt, finishedAt, photoPlaces }: FinishedJourney,
  records: readonly ExplorePhoto[],
): ExplorePhoto[] =>
  records.filter(({ routeId, takenAt, localUri }) => {
    const at = Date.parse(takenAt)
    const isMeanwhile = routeId === trip.routeId && at >= startedAt && at <= finishedAt + AFTER_FINISH_MS
    return isMeanwhile || photoPlaces.has(localUri)
  })
