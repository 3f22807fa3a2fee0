/*
 * Turns each scored journey into two entries for the user's level: a fixed 60 points, and 5 for
 * each valid check-in, so three of them bring 15.
 */
import { journeyRecord } from './journeyRecord'
import type { Journey } from './journeys'

/** What finished journeys earned, as entries of the user's level. */
export const journeyExperience = (journeys: readonly Journey[]) =>
  journeys.flatMap((journey) => {
    const { score, ended_at, checkins, route_name, id } = journeyRecord(journey)
    // Null while a journey is under way or when its scope is none; it then adds no entries.
    if (score === null) return []
    const of = { occurred_at: ended_at, ref_type: 'explore_journey', ref_id: id }
    const valid = checkins.filter(({ status }) => status === 'valid').length
    return [
      { ...of, kind: 'explore_route_finish', kind_label: '走完探索路线', points: 60, note: route_name },
      { ...of, kind: 'explore_checkin', kind_label: '探索打卡', points: 5 * valid, note: `${valid} 个打卡点` },
    ]
  })
