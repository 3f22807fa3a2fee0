import { type Fields, fieldsOf, numberOrNull, recordsOf, textOf, textOrNull } from '@/server/readers'
import { normalizeGroupRank, normalizeResultValue, stageName, textListOf } from './resultRecords'

const penalty = (record: Fields) => ({
  title: textOf(record.title, '判罚'),
  ruleText: textOrNull(record.rule_text),
  actualText: textOrNull(record.actual_text),
  algorithm: textOrNull(record.algorithm),
  formula: textOrNull(record.formula),
  rationale: textOrNull(record.rationale),
  penaltyMs: numberOrNull(record.penalty_ms) ?? 0,
  occurredAt: textOrNull(record.occurred_at),
  /** Taken back by the referees: shown, and counted as nothing. */
  revoked: record.revoked === true,
  revokeNote: textOrNull(record.revoke_note),
})

export type PenaltyItem = ReturnType<typeof penalty>

const nodePass = (record: Fields) => ({
  seqNo: numberOrNull(record.seq_no) ?? 0,
  waypointType: textOrNull(record.waypoint_type),
  waypointName: textOf(record.waypoint_name, '路书节点'),
  iconUrl: textOrNull(record.icon_url),
  /** In ms since the epoch; null when the server doesn't tell. */
  passTimeMs: numberOrNull(record.pass_time_ms) || null,
  /** How far from the waypoint the car passed. */
  distanceM: numberOrNull(record.distance_m),
})

export type NodePassItem = ReturnType<typeof nodePass>

export function normalizeStageDetail(value: unknown) {
  const record = fieldsOf(value)
  return {
    ...stageName(record),
    eventId: textOf(record.event_id),
    eventName: textOf(record.event_name),
    displayName: textOf(record.display_name),
    bibNo: textOrNull(record.bib_no),
    groupNames: textListOf(record.group_names),
    startedAt: textOrNull(record.started_at),
    finishedAt: textOrNull(record.finished_at),
    startModeLabel: textOrNull(record.start_mode_label),
    startModeDetail: textOrNull(record.start_mode_detail),
    /** How the start and the finish were timed. */
    startBasisLabel: textOrNull(record.start_basis_label),
    finishBasisLabel: textOrNull(record.finish_basis_label),
    result: normalizeResultValue(record.result),
    systemPenaltyMs: numberOrNull(record.system_penalty_ms) ?? 0,
    manualPenaltyMs: numberOrNull(record.manual_penalty_ms) ?? 0,
    groupRanks: recordsOf(record.group_ranks).map(normalizeGroupRank),
    rankingRows: recordsOf(record.ranking_rows).map((row) => ({
      label: textOf(row.label),
      value: textOf(row.value),
      note: textOrNull(row.note),
    })),
    penalties: recordsOf(record.penalties).map(penalty),
    adjustments: recordsOf(record.adjustments).map((item) => ({
      label: textOf(item.label, '人工裁定'),
      deltaMs: numberOrNull(item.delta_ms) ?? 0,
      reason: textOrNull(item.reason),
    })),
    nodePasses: recordsOf(record.node_passes).map(nodePass),
    notes: textListOf(record.notes),
    contacts: recordsOf(record.contacts)
      .map(({ name, phone }) => ({
        name: textOrNull(name) ?? '',
        phone: textOrNull(phone),
      }))
      .filter(({ name }) => name !== ''),
    updatedAt: textOrNull(record.updated_at),
  }
}

/** Everything about the participant's result of one stage. */
export type StageResultDetail = ReturnType<typeof normalizeStageDetail>

/** A pair that the server wants shown as it is. @public */
export type RankingRow = StageResultDetail['rankingRows'][number]

/** A ruling by hand; negative is time given back. */
export type AdjustmentItem = StageResultDetail['adjustments'][number]

export type ResultContact = StageResultDetail['contacts'][number]
