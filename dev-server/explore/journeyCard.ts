/*
 * Draws a journey's share picture: the figures come from journeyRecord and the line from
 * drivenLine, so the card agrees with the scores and verdicts that the journey's other answers
 * give.
 */
import type { Account } from '../accounts/accounts'
import { beijingDate } from '../events/catalogue'
import { drawShareCard } from '../results/shareCard'
import { drivenLine, journeyRecord } from './journeyRecord'
import type { Journey } from './journeys'

/**
 * Rounded down to whole minutes: 5459 seconds give 1 hour and 30 minutes.
 */
const clock = (seconds: number) => `${Math.floor(seconds / 3600)} 小时 ${Math.floor((seconds % 3600) / 60)} 分`

/** The picture of a journey that goes to the grandparents. */
export function journeyCard(journey: Journey, { displayName }: Account): Buffer {
  const record = journeyRecord(journey)
  const valid = record.checkins.filter(({ status }) => status === 'valid').length
  // A finished journey with the scope none has a null score, hence the fallback to 0 in the
  // headline.
  const card = {
    event: record.activity_name,
    stage: record.route_name,
    code: null,
    headline: `${record.score ?? 0} 分`,
    ranks: [record.completed ? '走完全程' : '走过这一段', `${valid} 次打卡`],
    figures: [
      ['里程', `${(record.distance_m / 1000).toFixed(1)} km`],
      ['用时', clock(record.duration_seconds ?? 0)],
      ['照片', `${record.photo_count} 张`],
    ] as [string, string][],
    driver: displayName,
    date: beijingDate(Date.parse(record.started_at)),
    basis: '按这段旅程的记录生成',
    route: drivenLine(journey),
  }
  return drawShareCard(card, 'portrait')
}
