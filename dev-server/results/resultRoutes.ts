/*
 * Answers requests for results, share cards and share captions. A handler for one event resolves
 * it through raceOf with the signed-in user, then leaves the record to a builder or to facts, and
 * turns what is lacking into a Refusal. Cards and captions both pass through facts, which refuses
 * what is not out. Asking for a card only hands back an address; the picture is drawn when that
 * address is fetched, with the checks made anew.
 */
import type { Account } from '../accounts/accounts'
import { boxesOf } from '../events/roadbooks'
import type { DevState } from '../state'
import { Answer, Refusal } from '../wire/answers'
import { signedIn } from '../wire/routes'
import { flag, nullable, oneOf, record, text } from '../wire/rules'
import type { CaptionFacts } from './captions'
import type { Race, RaceStage } from './races'
import {
  groupRecords,
  hasResult,
  hasResults,
  LOCKED_MESSAGE,
  myResults,
  overviewEvent,
  stageDetail,
  standings,
} from './resultRecords'
import { CARD_SIZES, type CardFacts, drawShareCard } from './shareCard'

const EVENT = '/api/v1/mobile/events/{event}'

/**
 * A null or undefined id is refused like an unknown one, so callers that allow the whole event
 * must deal with null before.
 */
function stageOf(race: Race, id: string | null | undefined): RaceStage {
  const stage = race.stages.find((one) => one.id === id)
  if (!stage) throw new Refusal(404, '赛段不存在。')
  return stage
}

const two = (value: number) => String(value).padStart(2, '0')

/**
 * Drops the sign and the fraction of a second, so the caller writes a minus itself. Hours are
 * neither padded nor capped: 3,725,900 ms gives 1:02:05.
 */
function clock(ms: number): string {
  const seconds = Math.floor(Math.abs(ms) / 1000)
  return `${Math.floor(seconds / 3600)}:${two(Math.floor(seconds / 60) % 60)}:${two(seconds % 60)}`
}

/** What a card and its captions say; only of what is out. */
export function facts(state: DevState, user: Account, race: Race, stageId: string | null): CardFacts {
  const { results } = state
  const stage = stageId === null ? null : stageOf(race, stageId)
  const released = results.releaseOf(race, stage?.id ?? race.id)
  if (!hasResult(results, race, stageId, user)) throw new Refusal(409, '成绩公布后才能生成分享图。')
  const crew = results.crewOf(race, user)
  const score = results.myScore(race, stageId, crew)
  // A group without a rank for the crew keeps an empty second value here, and the flatMap below
  // drops it.
  const ranks = race.groups
    .filter((group) => stageId === null || group.stageIds.includes(stageId))
    .map((group) => [group.name, results.rows(race, group, stageId).find((row) => row.crew.id === crew.id)?.rank])
  // Shifted by eight hours so that the UTC getters below read the date at UTC+8, whatever zone the
  // server runs in: a start at 20:00 UTC on 1 May gives 2 May.
  const start = new Date((stage?.startTime ?? race.startTime) + 8 * 3_600_000)
  return {
    event: race.name,
    stage: stage?.name ?? '活动总成绩',
    code: stage ? `SS${stage.no}` : null,
    headline: score.status === 'normal' ? clock(score.finalMs) : score.status.toUpperCase(),
    ranks: ranks.flatMap(([name, rank]) => (rank ? [`${name} 第 ${rank} 名`] : [])),
    figures: [
      ['实际用时', clock(score.elapsedMs)],
      ['罚时', `${score.penaltyMs < 0 ? '-' : '+'}${clock(score.penaltyMs)}`],
      ['里程', `${(stage ? [stage] : race.stages).reduce((sum, one) => sum + one.km, 0).toFixed(1)} km`],
    ],
    driver: `${state.profiles.of(user.id).nickname ?? user.displayName}  #${crew.bib}`,
    basis: released.release === 'final' ? '按正式发布的成绩生成' : '按初步成绩生成，以正式成绩为准',
    date: `${start.getUTCFullYear()}.${two(start.getUTCMonth() + 1)}.${two(start.getUTCDate())}`,
    route: boxesOf(race.id, stageId ?? race.stages[0]?.id ?? null).map((box) => box.point),
  }
}

function captionFacts(state: DevState, user: Account, race: Race, stageId: string | null): CaptionFacts {
  const { event, stage, headline, ranks } = facts(state, user, race, stageId)
  return { event, stage, time: headline, rank: ranks[0] ?? '完赛' }
}

const cardQuery = ['event', 'stage', 'size', 'name']

export const resultRoutes = [
  signedIn('GET /api/v1/mobile/results/overview', {}, ({ state: { results }, user }) => ({
    events: results
      .racesOf(user)
      .filter((race) => hasResults(results, race, user))
      .map((race) => overviewEvent(results, race, user)),
  })),

  signedIn(`GET ${EVENT}/results/me`, {}, ({ state: { results }, user, params }) =>
    myResults(results, results.raceOf(user, params.event), user),
  ),

  signedIn(`GET ${EVENT}/results/groups`, {}, ({ state: { results }, user, params }) => ({
    groups: groupRecords(results.raceOf(user, params.event)),
  })),

  signedIn(
    `GET ${EVENT}/results/standings`,
    { query: ['group_id', 'stage_id'] },
    ({ state: { results }, user, params, query }) => {
      const race = results.raceOf(user, params.event)
      const stageId = query.get('stage_id')
      // Without stage_id the board is that of the whole event; an unknown stage is refused here,
      // before any board is built.
      const board = standings(results, race, query.get('group_id') ?? '', stageId && stageOf(race, stageId).id, user)
      if (!board) throw new Refusal(404, '组别不存在。')
      return board
    },
  ),

  signedIn(`GET ${EVENT}/results/me/stages/{stage}`, {}, ({ state: { results }, user, params, origin }) => {
    const race = results.raceOf(user, params.event)
    const stage = stageOf(race, params.stage)
    const released = results.releaseOf(race, stage.id)
    // Comes before hasResult so that a locked stage is answered with its reason.
    if (released.release === 'locked') throw new Refusal(403, LOCKED_MESSAGE)
    if (!hasResult(results, race, stage.id, user)) throw new Refusal(404, 'result not published')
    return stageDetail(results, race, stage, { user, origin })
  }),

  signedIn(
    `POST ${EVENT}/share-cards`,
    { body: record({ stage_id: nullable(text), size: oneOf('portrait', 'story'), show_name: flag }) },
    ({ state, user, params, body }) => {
      const race = state.results.raceOf(user, params.event)
      // Called only for its refusals: an unknown stage or an unpublished result fails here, before
      // an address is handed out.
      facts(state, user, race, body.stage_id)
      const query = new URLSearchParams({ event: race.id, size: body.size, name: body.show_name ? '1' : '0' })
      // Left out for the whole event, so that the card route reads null and takes it as such.
      if (body.stage_id) query.set('stage', body.stage_id)
      return {
        url: `/api/v1/mobile/share-cards/card.png?${query}`,
        requires_auth: true,
        ...CARD_SIZES[body.size],
        file_name: 'Ranvik成绩.png',
      }
    },
  ),

  signedIn('GET /api/v1/mobile/share-cards/card.png', { query: cardQuery }, ({ state, user, query }) => {
    const race = state.results.raceOf(user, query.get('event') ?? '')
    const card = facts(state, user, race, query.get('stage'))
    // Any other size falls back to portrait, and the name is drawn only for exactly 1.
    const size = query.get('size') === 'story' ? 'story' : 'portrait'
    const png = drawShareCard({ ...card, driver: query.get('name') === '1' ? card.driver : null }, size)
    // The address says nothing of the release, so a stored picture could still call a result
    // preliminary after the final one is out.
    return new Answer(200, png, { 'content-type': 'image/png', 'cache-control': 'no-store' })
  }),

  signedIn(`GET ${EVENT}/share-captions`, { query: ['stage_id'] }, ({ state, user, params, query }) => {
    const race = state.results.raceOf(user, params.event)
    const stageId = query.get('stage_id')
    // The facts are worked out before latest is called, so even an earlier caption is not given
    // while the result is not out. The key is the same as in the POST below.
    return state.captions.latest(user.id, stageId ?? race.id, captionFacts(state, user, race, stageId))
  }),

  signedIn(
    `POST ${EVENT}/share-captions`,
    { body: record({ stage_id: nullable(text) }) },
    ({ state, user, params, body: { stage_id: stageId } }) => {
      const race = state.results.raceOf(user, params.event)
      return state.captions.write(user.id, stageId ?? race.id, captionFacts(state, user, race, stageId))
    },
  ),
]
