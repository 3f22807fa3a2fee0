/*
 * Builds the answer that describes a journey from the check-ins, tasks, points and pauses it
 * holds. Each call judges the check-ins, gathers the valid places, and derives score, completion,
 * missed points, rank and stamps from that one set. An operator's decision or a late upload
 * therefore shows in the next answer. drivenLine and tripWithJourney build on the same record.
 */
import { metresBetween, type Point, startOfLine } from '../events/route'
import type { DemoRoute } from './catalogue'
import { type Checkin, type Journey, type Journeys, placeOf, routeOfJourney, type Verdict } from './journeys'
import { activityOf, CHECKIN_VALUE, fullScoreOf, requiredCountOf, TASK_VALUE, tripRecord } from './records'
import { symbolRecord } from './symbols'

const ACCURACY_ALLOWANCE_M = 40

/** As the operator has decided; else it counts when it is near enough, or made by hand where that is allowed. */
function verdict(journey: Journey, checkin: Checkin): Verdict {
  // Decisions are kept by place, not by check-in, so one holds for all of the journey's check-ins
  // there.
  const decision = journey.decisions.get(checkin.point_key)
  if (decision) return decision
  const place = placeOf(journey, checkin.point_key)
  // Comes before the position check, since a manual check-in indoors counts even without a
  // position.
  if (place.indoor && checkin.source === 'manual') return { status: 'valid', verdict_note: null }
  if (checkin.lat === null || checkin.lng === null) return { status: 'pending', verdict_note: '没有位置，等待人工确认' }
  const away = metresBetween([place.lat, place.lng], [checkin.lat, checkin.lng])
  // Outdoors, an accuracy of 25 m allows 60 + 25 = 85 m; a reported 500 m is capped at 40 and
  // allows 100. Unknown accuracy adds nothing.
  const allowed = (place.indoor ? 120 : 60) + Math.min(ACCURACY_ALLOWANCE_M, checkin.accuracy_m ?? 0)
  return away <= allowed
    ? { status: 'valid', verdict_note: null }
    : { status: 'invalid', verdict_note: `离打卡点还有 ${Math.round(away)} 米` }
}

function distanceOf({ points, finish }: Journey): number {
  // The distance sent with the finish wins, even 0; otherwise it is measured from the points.
  if (finish?.distance_m !== undefined) return finish.distance_m
  // Points can arrive out of order, and the map keeps them as they came; unsorted, the sum would
  // count jumps back and forth.
  const line = [...points.values()].sort((a, b) => a.device_time - b.device_time)
  return Math.round(
    line.reduce((sum, { lat, lng }, index) => {
      const before = line[index - 1]
      return sum + (before ? metresBetween([before.lat, before.lng], [lat, lng]) : 0)
    }, 0),
  )
}

/** What keeps a journey from being the whole route, by the rule that its trip was given; null when nothing does. */
function reasonAgainst(route: DemoRoute, valid: Set<string>, done: Set<string>): string | null {
  // A required task is done when there is both a result and a valid check-in at its place.
  const isUndone = ({ key, task }: DemoRoute['places'][number]) => task?.required && !(valid.has(key) && done.has(key))
  const count = route.places.filter(({ key, checkin }) => checkin && valid.has(key)).length
  // The first rule that fails gives the reason, so too few places are reported before a missing
  // required one.
  if (count < requiredCountOf(route)) return `只打了 ${count} 个点，要打够 ${requiredCountOf(route)} 个`
  if (route.places.some(({ key, checkin }) => checkin === 'required' && !valid.has(key))) return '还有必打卡点没打'
  return route.places.some(isUndone) ? '还有必做任务没做' : null
}

/** What would have brought more points, with what it is worth. */
const missedOn = (route: DemoRoute, valid: Set<string>, done: Set<string>): object[] =>
  route.places.flatMap(({ key, name, checkin, task }) => {
    if (!checkin) return []
    const of = { point_key: key, name }
    if (!valid.has(key)) {
      const required = checkin === 'required' || task?.required === true
      // A task scores nothing without its check-in, so an unvisited place is worth both; once the
      // check-in is valid, just the open task is left.
      return [{ ...of, value: CHECKIN_VALUE + (task ? TASK_VALUE : 0), required, what: 'point' }]
    }
    return task && !done.has(key) ? [{ ...of, value: TASK_VALUE, required: task.required === true, what: 'task' }] : []
  })

/** Scores and verdicts are made anew from what was sent. */
export function journeyRecord(journey: Journey) {
  const route = routeOfJourney(journey)
  const checkins = [...journey.checkins.values()].map((checkin) => ({
    point_key: checkin.point_key,
    checkin_at: checkin.checkin_at,
    source: checkin.source,
    ...verdict(journey, checkin),
  }))
  // A set of places, so two valid check-ins at one place score once.
  const valid = new Set(checkins.filter(({ status }) => status === 'valid').map(({ point_key }) => point_key))
  const done = new Set([...journey.tasks.values()].map(({ point_key }) => point_key))
  const { finish, uploadScope } = journey
  // A journey with the scope none keeps a null score and completion even after its finish.
  const isScored = finish !== null && uploadScope !== 'none'
  const isRanked = isScored && valid.size > 0
  const reason = reasonAgainst(route, valid, done)
  // Two valid places, one with its task done, give 2 * CHECKIN_VALUE + TASK_VALUE. A task result
  // at a place without a valid check-in adds nothing.
  const score = [...valid].reduce((sum, key) => sum + CHECKIN_VALUE + (done.has(key) ? TASK_VALUE : 0), 0)
  // Null while the journey runs. From 08:00 to 09:00 with 600,000 ms paused it is 3,000,000 ms,
  // answered as 3000 seconds.
  const lastedMs = finish && Date.parse(finish.ended_at) - Date.parse(journey.startedAt) - journey.pausedMs
  const { city } = activityOf(route)
  const stamps = route.places.filter(({ key, symbol }) => valid.has(key) && symbolRecord(symbol).shape === 'stamp')
  // Ranks such as 7 of 214 are fixed numbers; the journey decides just whether they appear.
  return {
    id: journey.id,
    client_journey_id: journey.clientId,
    upload_scope: uploadScope,
    route_id: route.id,
    activity_id: route.activityId,
    route_name: route.name,
    activity_name: activityOf(route).name,
    status: finish ? 'finished' : 'active',
    started_at: journey.startedAt,
    ended_at: finish?.ended_at ?? null,
    paused_at: journey.pausedAt,
    paused_seconds: Math.round(journey.pausedMs / 1000),
    distance_m: distanceOf(journey),
    checkins,
    task_results: [...done].map((point_key) => ({ point_key, status: 'done' })),
    score: isScored ? score : null,
    full_score: fullScoreOf(route),
    completed: isScored ? reason === null : null,
    completed_reason: isScored ? reason : null,
    duration_seconds: lastedMs === null ? null : Math.round(lastedMs / 1000),
    ended_early: finish?.early ?? null,
    rank: isRanked ? 7 : null,
    rank_total: isRanked ? 214 : null,
    rank_official: journey.isRankFinal,
    missed: isScored ? missedOn(route, valid, done) : [],
    photo_count: journey.media.size,
    stamps: isScored ? stamps.map(({ name, symbol }) => ({ code: symbol, name, city, new: true })) : [],
    stamp_book: isScored ? { city, collected: stamps.length, total: 24 } : null,
    board: isRanked
      ? {
          city,
          distance_m: distanceOf(journey),
          distance_rank: 12,
          distance_rank_before: 15,
          gap_to_next_m: 1840,
          checkin_count: valid.size,
          checkin_rank: 9,
          people: 86,
        }
      : null,
  }
}

/** What a picture shows of the route: all of it, or what was driven up to the last place that counts. */
export function drivenLine(journey: Journey): Point[] {
  const { line, places } = routeOfJourney(journey)
  const { completed, checkins } = journeyRecord(journey)
  const valid = new Set(checkins.filter(({ status }) => status === 'valid').map(({ point_key }) => point_key))
  // With valid places at 400 and 2600 m the line ends at 2600, whatever was missed before; with
  // none, the 0 keeps Math.max from giving -Infinity. completed is null for an unscored journey,
  // which gets the shorter line too.
  const reached = places.filter(({ key }) => valid.has(key)).map(({ alongM }) => alongM)
  return completed ? line : startOfLine(line, Math.max(0, ...reached))
}

export const tripWithJourney = (
  route: DemoRoute,
  journeys: Journeys,
  from: Parameters<typeof tripRecord>[1],
): object => {
  const open = journeys.of(from.user.id).find(({ routeId, finish }) => routeId === route.id && !finish)
  return { ...tripRecord(route, from), active_journey: open ? journeyRecord(open) : null }
}
