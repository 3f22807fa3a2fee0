/*
 * Turns worked-out results into the snake_case records that the answers carry: overview, the
 * user's own results, standings and stage detail. A stageId of null stands for the whole event
 * throughout, and the release is then looked up under the event's own id. The overview, the user's
 * results and the boards check the release themselves and hold back scores and ranks until it is
 * out. The stage detail does not, so its caller has to check first.
 */
import type { Account } from '../accounts/accounts'
import { boxesOf } from '../events/roadbooks'
import type { Crew, Score } from './boards'
import { manualPenalty, samplePasses, systemPenalty } from './drives'
import type { Race, RaceStage } from './races'
import { isOut, type Results } from './results'

const iso = (time: number) => new Date(time).toISOString()

/**
 * Reaches the user in two ways: beside the state in an entry, and as the text of the 403 for the
 * detail of a locked stage.
 */
export const LOCKED_MESSAGE = '成绩已经算好，今晚八点的车手会后公开。'

/**
 * What does not apply to a score is null, not 0: a dns has no elapsed time, and only a normal
 * score has a final result. A dnf therefore still shows its elapsed time and penalty. Boards and
 * the user's own records both come through here, so one score reads the same in either.
 */
const resultRecord = (race: Race, score: Score, preliminary: boolean) => ({
  result_status: score.status,
  status_reason: score.reason,
  scoring_mode: race.scoring,
  elapsed_ms: score.status === 'dns' ? null : score.elapsedMs,
  penalty_ms: score.penaltyMs,
  final_result_ms: score.status === 'normal' ? score.finalMs : null,
  deviation_ms: race.scoring === 'standard' ? score.deviationMs : null,
  preliminary,
})

export const groupRecords = (race: Race) =>
  race.groups.map(({ id, name, stageIds }) => ({ group_id: id, group_name: name, stage_ids: stageIds }))

/**
 * Gives a record for each group that drives the stage, whether or not the crew has a row there. In
 * the demo event the rookies drive only the first two stages, so the first stage gives two records
 * and the third gives one.
 */
function groupRanks(results: Results, race: Race, stageId: string | null, crew: Crew) {
  const { release } = results.releaseOf(race, stageId ?? race.id)
  const published = isOut(results.releaseOf(race, stageId ?? race.id))
  return race.groups
    .filter((group) => stageId === null || group.stageIds.includes(stageId))
    .map((group) => {
      // Until the release is out the rows stay empty, so rank and gap become null. ranked_count is
      // then null rather than 0, which tells a hidden board from one where nobody is ranked.
      const rows = published ? results.rows(race, group, stageId) : []
      const mine = rows.find((row) => row.crew.id === crew.id)
      return {
        group_id: group.id,
        group_name: group.name,
        rank: mine?.rank ?? null,
        board_published: published,
        board_preliminary: release === 'preliminary',
        ranked_count: published ? rows.filter((row) => row.rank !== null).length : null,
        gap_ms: mine?.toLeaderMs ?? null,
      }
    })
}

const stageNames = ({ id, no, name }: RaceStage) => ({
  stage_id: id,
  stage_no: no,
  stage_code: `SS${no}`,
  stage_name: name,
})

/** Whether there is, or will be, something to tell of a stage, or of the event without one. */
const isKnown = (results: Results, race: Race, stageId: string | null, crew: Crew): boolean =>
  race.stages.some(({ id }) => id === (stageId ?? id) && results.isKnown(race, crew.id, id))

/** Whether the user has a result of a stage that is out, or of the event without one. */
export const hasResult = (results: Results, race: Race, stageId: string | null, user: Account): boolean =>
  isOut(results.releaseOf(race, stageId ?? race.id)) && isKnown(results, race, stageId, results.crewOf(race, user))

/** Whether the event stands among the user's results. */
export const hasResults = (results: Results, race: Race, user: Account): boolean =>
  race.stages.length === 0 || race.stages.some(({ id }) => isKnown(results, race, id, results.crewOf(race, user)))

/** What the user is told of a stage, or of the event without one. */
function entry(results: Results, race: Race, stageId: string | null, crew: Crew) {
  const released = results.releaseOf(race, stageId ?? race.id)
  // Only past events carry releases, and there a crew with nothing known of the stage is told so
  // at once. In the demo event it stays unpublished until the release and becomes not_participated
  // after it.
  const isMissed = (race.releases !== undefined || isOut(released)) && !isKnown(results, race, stageId, crew)
  // A missed stage outweighs its release, so no score is asked for a crew that has none.
  const published = isOut(released) && !isMissed
  const preliminary = released.release === 'preliminary'
  return {
    state: published ? 'published' : isMissed ? 'not_participated' : 'unpublished',
    locked_message: released.release === 'locked' ? LOCKED_MESSAGE : null,
    result: published ? resultRecord(race, results.myScore(race, stageId, crew), preliminary) : null,
    group_ranks: groupRanks(results, race, stageId, crew),
    preliminary,
    published_at: published ? iso(released.at) : null,
  }
}

export function overviewEvent(results: Results, race: Race, user: Account) {
  const crew = results.crewOf(race, user)
  const stages = race.stages.map((stage) => {
    const known = entry(results, race, stage.id, crew)
    // Without anything known there is no drive to ask for. A start of 0 is left out below as well,
    // since it would show as a moment in 1970.
    const drive = isKnown(results, race, stage.id, crew) ? results.driveOf(race, stage, crew) : null
    return {
      ...stageNames(stage),
      ...known,
      finished_at: drive && drive.startedAt > 0 ? iso(drive.startedAt + drive.elapsedMs) : null,
    }
  })
  return {
    event_id: race.id,
    event_name: race.name,
    event_status: race.status,
    start_time: iso(race.startTime),
    ...entry(results, race, null, crew),
    stages,
  }
}

export function myResults(results: Results, race: Race, user: Account) {
  const isService = race.serviceRole !== undefined
  const known = race.groups.length > 0 && !isService
  // Service entries and races without groups get no crew. The null runs on from here: total is
  // null too, the event counts as not_participated and the lists stay empty.
  const crew = known ? results.crewOf(race, user) : null
  const total = crew && entry(results, race, null, crew)
  return {
    event_id: race.id,
    event_name: race.name,
    entry_type: isService ? 'service' : 'race',
    service_role: race.serviceRole ?? null,
    groups: known ? groupRecords(race) : [],
    event_state: total?.state ?? 'not_participated',
    event_result: total?.result ?? null,
    event_group_ranks: total?.group_ranks ?? [],
    stages: crew
      ? race.stages.map((stage) => {
          const { state, result, group_ranks, locked_message } = entry(results, race, stage.id, crew)
          return { ...stageNames(stage), state, result, group_ranks, locked_message }
        })
      : [],
    updated_at: iso(Date.now()),
  }
}

export function standings(results: Results, race: Race, groupId: string, stageId: string | null, user: Account) {
  const group = race.groups.find((one) => one.id === groupId)
  // Only an unknown group gives null, which the route turns into a 404. A board that is not out is
  // still a record, with published false and no rows.
  if (!group) return null
  const released = results.releaseOf(race, stageId ?? race.id)
  const preliminary = released.release === 'preliminary'
  const published = isOut(released)
  const mine = results.crewOf(race, user).id
  return {
    event_id: race.id,
    group_id: group.id,
    group_name: group.name,
    stage_id: stageId,
    stage_name: race.stages.find((stage) => stage.id === stageId)?.name ?? null,
    published,
    preliminary,
    rows: published
      ? results.rows(race, group, stageId).map((row) => ({
          rank: row.rank,
          is_me: row.crew.id === mine,
          display_name: row.crew.name,
          bib_no: row.crew.bib,
          result: resultRecord(race, row, preliminary),
          gap_to_previous_ms: row.toPreviousMs,
          gap_to_leader_ms: row.toLeaderMs,
        }))
      : [],
    updated_at: published ? iso(released.at) : null,
  }
}

/**
 * The last text says what the start time rests on. stageDetail replaces it for a fixed start that
 * did not follow the schedule.
 */
const START_MODES: Record<string, [label: string, detail: string, basis: string]> = {
  fixed: ['固定发车', '按发车表计时；没在起点等到点的，从离开起点算起', '发车表时刻'],
  rolling: ['滚动发车', '驶过起点即开始计时', '轨迹通过起点的时刻'],
  rolling_window: ['限时滚动发车', '在窗口时间内驶过起点即开始计时', '轨迹通过起点的时刻'],
}

/**
 * Fills in the score whatever the release is, so the caller must have refused locked and
 * unpublished stages before.
 */
export function stageDetail(results: Results, race: Race, stage: RaceStage, { user, origin }: Asked) {
  const crew = results.crewOf(race, user)
  const { release, at } = results.releaseOf(race, stage.id)
  const drive = results.driveOf(race, stage, crew)
  const boxes = boxesOf(race.id, stage.id)
  // Samples stand in only when the drive brings no passes; an empty collection is kept, as ??
  // gives way only to null and undefined.
  const passes = drive.passes ?? samplePasses(drive, boxes)
  const hasFinished = drive.status === 'normal'
  const [label, detail, basis] = START_MODES[stage.startMode] ?? [null, null, null]
  const system = systemPenalty(drive)
  const manual = manualPenalty(drive)
  return {
    event_id: race.id,
    event_name: race.name,
    ...stageNames(stage),
    display_name: crew.name,
    bib_no: crew.bib,
    group_names: race.groups.map((group) => group.name),
    started_at: iso(drive.startedAt),
    finished_at: hasFinished ? iso(drive.startedAt + drive.elapsedMs) : null,
    start_mode_label: label,
    start_mode_detail: detail,
    start_basis_label: stage.startMode === 'fixed' && !drive.isPlannedStart ? '轨迹离开起点的时刻' : basis,
    finish_basis_label: hasFinished ? '轨迹通过终点的时刻' : '没有到达终点',
    result: resultRecord(race, results.myScore(race, stage.id, crew), release === 'preliminary'),
    system_penalty_ms: system,
    manual_penalty_ms: manual,
    group_ranks: groupRanks(results, race, stage.id, crew),
    ranking_rows: [
      race.scoring === 'race'
        ? { label: '排名依据', value: '最终成绩', note: '实际用时 + 系统罚时 + 人工裁定，用时短者在前' }
        : { label: '排名依据', value: '与标准时间的偏差', note: '不论快慢，偏差小者在前' },
      { label: '同分处理', value: '先看罚时，再看发车顺序', note: null },
    ],
    penalties: drive.penalties.map((one) => ({
      title: one.title,
      rule_text: one.rule,
      actual_text: one.actual,
      algorithm: one.algorithm,
      formula: one.formula,
      rationale: one.rationale,
      penalty_ms: one.ms,
      occurred_at: one.at === null ? null : iso(one.at),
      revoked: one.revoked !== undefined,
      revoke_note: one.revoked ?? null,
    })),
    adjustments: drive.rulings.map((one) => ({ label: one.label, delta_ms: one.ms, reason: one.reason })),
    node_passes: [...passes].map(([index, pass]) => {
      // The index counts boxes from 0 and seq_no from 1, so a pass at index 4 is number 5. A box
      // may lack a waypoint; its type and icon are then null. The code wpp gives the type WPP but
      // the icon wpp.png.
      const waypoint = boxes[index]?.waypoint
      return {
        seq_no: index + 1,
        waypoint_type: waypoint?.code.toUpperCase() ?? null,
        waypoint_name: waypoint?.name,
        icon_url: waypoint ? `${origin}/media/symbols/${waypoint.code}.png` : null,
        pass_time_ms: pass.at,
        distance_m: Math.round(pass.distance * 10) / 10,
      }
    }),
    notes: ['成绩以车手会公布的版本为准。', '对判罚的申诉请在公布后两小时内提出。'],
    contacts: [
      { name: '裁判长 周岚', phone: '13900000021' },
      { name: '赛事秘书处（营地大帐）', phone: null },
    ],
    updated_at: iso(at),
  }
}

/**
 * origin goes straight in front of /media/, so it must not end in a slash.
 */
interface Asked {
  user: Account
  origin: string
}
