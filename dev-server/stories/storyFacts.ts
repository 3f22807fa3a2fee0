/*
 * Collects the facts that a story may be written from, for an event with its stages or for an
 * explore journey. Both ways lead to the same shape, so the option lists and the writer needn't
 * know where a scope came from. Results, profiles and journeys are read from the shared state, and
 * nothing is changed. The driven or planned way is reduced to a small drawing without coordinates.
 */
import type { Account } from '../accounts/accounts'
import { beijingDate } from '../events/catalogue'
import { boxesOf } from '../events/roadbooks'
import type { Point } from '../events/route'
import { drivenLine, journeyRecord } from '../explore/journeyRecord'
import { routeOfJourney } from '../explore/journeys'
import { activityOf } from '../explore/records'
import { hasResult } from '../results/resultRecords'
import { facts } from '../results/resultRoutes'
import type { DevState } from '../state'
import { Refusal } from '../wire/answers'
import type { StoryFacts } from './storyWriter'

/** What may be told of one stage, of an event, or of a journey. */
export interface Scope {
  stageId: string | null
  label: string
  available: boolean
  reason: string | null
  /** Null while it can't be written. */
  facts: StoryFacts | null
  /**
   * How many points are behind the nodes text; 0 makes that fact null.
   */
  nodeCount: number
}

/** A way as a drawing in a square. */
function squared(line: readonly Point[]): [number, number][][] {
  if (line.length < 2) return []
  // A degree of longitude gets shorter away from the equator, at 60° to half. Without this factor
  // the drawing would be too wide. The latitude of the first point serves for the whole line.
  const squeeze = Math.cos(((line[0]?.[0] ?? 0) * Math.PI) / 180)
  const xs = line.map(([, lng]) => lng * squeeze)
  // Turned round because y grows downwards in a drawing and north should be on top.
  const ys = line.map(([lat]) => -lat)
  const [left, top] = [Math.min(...xs), Math.min(...ys)]
  const [width, height] = [Math.max(...xs) - left, Math.max(...ys) - top]
  // The longer side sets the scale for both. If all points coincide, 1 avoids a division by zero.
  const span = Math.max(width, height) || 1
  const round = (part: number) => Number(part.toFixed(4))
  // Everything lands between 0 and 1, with the shorter side centred: a way 2 wide and 1 high fills
  // x from 0 to 1 and y from 0.25 to 0.75.
  return [
    xs.map((x, i) => [
      round((x - left + (span - width) / 2) / span),
      round(((ys[i] ?? 0) - top + (span - height) / 2) / span),
    ]),
  ]
}

export function scopesOfEvent(state: DevState, user: Account, eventId: string): Scope[] {
  const race = state.results.raceOf(user, eventId)
  // A null id stands for the whole event and comes first.
  const scopes: [id: string | null, label: string][] = [
    [null, '整场活动'],
    ...race.stages.map((stage): [string, string] => [stage.id, `SS${stage.no} ${stage.name}`]),
  ]
  return scopes.map(([stageId, label]): Scope => {
    // A scope without a result stays in the list with its reason, so the app can show why it can't
    // be chosen.
    if (!hasResult(state.results, race, stageId, user)) {
      const reason = stageId ? '这一段的成绩还没有公布。' : '活动总成绩公布后才能写整场。'
      return { stageId, label, available: false, reason, facts: null, nodeCount: 0 }
    }
    const card = facts(state, user, race, stageId)
    const figure = (name: string) => card.figures.find(([one]) => one === name)?.[1] ?? ''
    // The whole event takes in all its stages, so its node count is their sum.
    const stages = race.stages.filter(({ id }) => stageId === null || id === stageId)
    const nodeCount = stages.flatMap(({ id }) => boxesOf(race.id, id)).filter(({ waypoint }) => waypoint).length
    // The rank loses what stands before 第, a penalty that ends in 0:00:00 counts as none, and the
    // kilometres lose their unit because the story's sentences add it.
    return {
      stageId,
      label,
      available: true,
      reason: null,
      nodeCount,
      facts: {
        event: card.event,
        stage: card.stage,
        date: card.date,
        driver: state.profiles.of(user.id).nickname ?? user.displayName,
        result: card.headline,
        rank: card.ranks[0]?.replace(/^.*(?=第 )/, '') ?? null,
        nodes: nodeCount ? `${nodeCount} 个点` : null,
        penalty: figure('罚时').endsWith('0:00:00') ? null : figure('罚时'),
        km: figure('里程').replace(' km', ''),
        lines: squared(card.route),
      },
    }
  })
}

export function scopeOfJourney(state: DevState, user: Account, journeyId: string): Scope {
  const journey = state.journeys.get(user.id, journeyId)
  // An unfinished journey is refused outright instead of being listed as unavailable, so a scope
  // returned from here has facts.
  if (!journey.finish) throw new Refusal(409, '旅程还没有结束。')
  const route = routeOfJourney(journey)
  const record = journeyRecord(journey)
  const nodeCount = record.checkins.filter(({ status }) => status === 'valid').length
  // A journey has a single scope with a null stageId, which a request must match. The distance is
  // rounded to one decimal: 12340 m becomes 12.3.
  return {
    stageId: null,
    label: route.name,
    available: true,
    reason: null,
    nodeCount,
    facts: {
      event: activityOf(route).name,
      stage: route.name,
      date: beijingDate(Date.parse(journey.startedAt)),
      driver: state.profiles.of(user.id).nickname ?? user.displayName,
      result: record.score === null ? null : `${record.score} 分`,
      rank: record.rank === null ? null : `第 ${record.rank} / ${record.rank_total}`,
      nodes: nodeCount ? `${nodeCount} 个打卡点` : null,
      penalty: null,
      km: (record.distance_m / 1000).toFixed(1),
      lines: squared(drivenLine(journey)),
    },
  }
}
