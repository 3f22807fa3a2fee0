import { type Fields, fieldsOf, numberOrNull, recordsOf, textOf, textOrNull } from '@/server/readers'
import {
  type GroupRank,
  normalizeGroupRank,
  normalizeResultValue,
  type ResultValue,
  type StageName,
  stageName,
  textListOf,
} from './resultRecords'

/** A pair that the server wants shown as it is. @public */
export interface RankingRow {
  label: string
  value: string
  note: string | null
}

export interface PenaltyItem {
  title: string
  ruleText: string | null
  actualText: string | null
  algorithm: string | null
  formula: string | null
  rationale: string | null
  penaltyMs: number
  occurredAt: string | null
  /** Taken back by the referees: shown, and counted as nothing. */
  revoked: boolean
  revokeNote: string | null
}

/** A ruling by hand; negative is time given back. */
export interface AdjustmentItem {
  label: string
  deltaMs: number
  reason: string | null
}

export interface NodePassItem {
  seqNo: number
  waypointType: string | null
  waypointName: string
  iconUrl: string | null
  /** In ms since the epoch; null when the server doesn't tell. */
  passTimeMs: number | null
  /** How far from the waypoint the car passed. */
  distanceM: number | null
}

export interface ResultContact {
  name: string
  phone: string | null
}

/** Everything about the participant's result of one stage. */
export interface StageResultDetail extends StageName {
  eventId: string
  eventName: string
  displayName: string
  bibNo: string | null
  groupNames: string[]
  startedAt: string | null
  finishedAt: string | null
  startModeLabel: string | null
  startModeDetail: string | null
  /** How the start and the finish were timed. */
  startBasisLabel: string | null
  finishBasisLabel: string | null
  result: ResultValue
  systemPenaltyMs: number
  manualPenaltyMs: number
  groupRanks: GroupRank[]
  rankingRows: RankingRow[]
  penalties: PenaltyItem[]
  adjustments: AdjustmentItem[]
  nodePasses: NodePassItem[]
  notes: string[]
  contacts: ResultContact[]
  updatedAt: string | null
}

const penalty = (record: Fields): PenaltyItem => ({
  title: textOf(record.title, '判罚'),
  ruleText: textOrNull(record.rule_text),
  actualText: textOrNull(record.actual_text),
  algorithm: textOrNull(record.algorithm),
  formula: textOrNull(record.formula),
  rationale: textOrNull(record.rationale),
  penaltyMs: numberOrNull(record.penalty_ms) ?? 0,
  occurredAt: textOrNull(record.occurred_at),
  revoked: record.revoked === true,
  revokeNote: textOrNull(record.revoke_note),
})

const nodePass = (record: Fields): NodePassItem => ({
  seqNo: numberOrNull(record.seq_no) ?? 0,
  waypointType: textOrNull(record.waypoint_type),
  waypointName: textOf(record.waypoint_name, '路书节点'),
  iconUrl: textOrNull(record.icon_url),
  passTimeMs: numberOrNull(record.pass_time_ms) || null,
  distanceM: numberOrNull(record.distance_m),
})

export function normalizeStageDetail(value: unknown): StageResultDetail {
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
