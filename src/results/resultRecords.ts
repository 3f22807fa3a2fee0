import { type Fields, fieldsOf, listOf, numberOrNull, ofTable, recordsOf, textOf, textOrNull } from '@/server/readers'

// Results as the server tells them. Durations are in ms, distances in m, dates the server's own texts.

/** "unpublished": took part, but the organiser hasn't released it. */
export type ResultState = 'published' | 'unpublished' | 'not_participated'

/** @public */
export const SERVICE_ROLE_LABELS: Record<string, string> = {
  referee: '裁判',
  rescue: '救援',
  medical: '医疗',
  sweep: '清障',
  media: '媒体',
  other: '其他',
}

export const textListOf = (value: unknown): string[] => listOf(value).map((item) => textOf(item))

const resultState = (value: unknown): ResultState =>
  value === 'published' || value === 'unpublished' ? value : 'not_participated'

export function normalizeResultValue(value: unknown) {
  const record = fieldsOf(value)
  return {
    /** "normal"; "dnf", "dq" and "dns" have no rank. */
    resultStatus: textOf(record.result_status, 'normal'),
    statusReason: textOrNull(record.status_reason),
    /** "race" is ranked by time; on "standard" boards the deviation from the standard time is shown. */
    scoringMode: textOf(record.scoring_mode, 'race'),
    elapsedMs: numberOrNull(record.elapsed_ms),
    /** Part of the final result. Negative when a ruling gave time back. */
    penaltyMs: numberOrNull(record.penalty_ms) ?? 0,
    finalResultMs: numberOrNull(record.final_result_ms),
    deviationMs: numberOrNull(record.deviation_ms),
    /** Computed, and not yet confirmed by the organiser. */
    preliminary: record.preliminary === true,
  }
}

export type ResultValue = ReturnType<typeof normalizeResultValue>

const optionalResult = (value: unknown): ResultValue | null => (value ? normalizeResultValue(value) : null)

export const normalizeGroupRank = (record: Fields) => ({
  groupId: textOf(record.group_id),
  groupName: textOf(record.group_name),
  rank: numberOrNull(record.rank),
  boardPublished: record.board_published === true,
  boardPreliminary: record.board_preliminary === true,
  rankedCount: numberOrNull(record.ranked_count),
  /** The gap to the group's first. */
  gapMs: numberOrNull(record.gap_ms),
})

/** The participant's place on the board of one group. */
export type GroupRank = ReturnType<typeof normalizeGroupRank>

const resultGroup = (record: Fields) => ({
  groupId: textOf(record.group_id),
  groupName: textOf(record.group_name),
  /** The stages that the group drives. */
  stageIds: textListOf(record.stage_ids),
})

export type ResultGroup = ReturnType<typeof resultGroup>

/** What names a stage in every list of results. */
export const stageName = (record: Fields) => ({
  stageId: textOf(record.stage_id),
  stageNo: numberOrNull(record.stage_no) ?? 0,
  stageCode: textOrNull(record.stage_code),
  stageName: textOf(record.stage_name),
})

const stageResult = (record: Fields) => ({
  ...stageName(record),
  state: resultState(record.state),
  result: optionalResult(record.result),
  groupRanks: recordsOf(record.group_ranks).map(normalizeGroupRank),
  /** The server's words for a result that is there and not open yet. */
  lockedMessage: textOrNull(record.locked_message),
})

export type MyStageResult = ReturnType<typeof stageResult>

function serviceRoleLabel(role: unknown): string {
  const key = textOf(role, 'other')
  return ofTable(SERVICE_ROLE_LABELS, key) ?? '其他'
}

export function normalizeMyResults(value: unknown) {
  const record = fieldsOf(value)
  const isServiceVehicle = record.entry_type === 'service'
  return {
    eventId: textOf(record.event_id),
    eventName: textOf(record.event_name),
    /** Service vehicles get no results. */
    isServiceVehicle,
    serviceRoleLabel: isServiceVehicle ? serviceRoleLabel(record.service_role) : null,
    groups: recordsOf(record.groups).map(resultGroup),
    eventState: resultState(record.event_state),
    eventResult: optionalResult(record.event_result),
    eventGroupRanks: recordsOf(record.event_group_ranks).map(normalizeGroupRank),
    stages: recordsOf(record.stages).map(stageResult),
    updatedAt: textOrNull(record.updated_at),
  }
}

/** The participant's own results of one event. */
export type MyResults = ReturnType<typeof normalizeMyResults>

const standingRow = (record: Fields) => ({
  rank: numberOrNull(record.rank),
  isMe: record.is_me === true,
  displayName: textOf(record.display_name),
  bibNo: textOrNull(record.bib_no),
  result: normalizeResultValue(record.result),
  gapToPreviousMs: numberOrNull(record.gap_to_previous_ms),
  gapToLeaderMs: numberOrNull(record.gap_to_leader_ms),
})

export type StandingRow = ReturnType<typeof standingRow>

/** A board that isn't published has no rows, whatever was sent. */
export function normalizeStandings(value: unknown) {
  const record = fieldsOf(value)
  const published = record.published === true
  return {
    eventId: textOf(record.event_id),
    groupId: textOf(record.group_id),
    groupName: textOf(record.group_name),
    stageId: textOrNull(record.stage_id),
    stageName: textOrNull(record.stage_name),
    published,
    preliminary: record.preliminary === true,
    rows: published ? recordsOf(record.rows).map(standingRow) : [],
    updatedAt: textOrNull(record.updated_at),
  }
}

/** The board of one group: of a stage, or of the whole event without one. */
export type Standings = ReturnType<typeof normalizeStandings>

const overviewStage = (record: Fields) => ({
  ...stageResult(record),
  preliminary: record.preliminary === true,
  publishedAt: textOrNull(record.published_at),
  /** When the participant finished the stage. */
  finishedAt: textOrNull(record.finished_at),
})

export type ResultsOverviewStage = ReturnType<typeof overviewStage>

export const normalizeResultsOverview = (value: unknown) =>
  recordsOf(fieldsOf(value).events).map((record) => ({
    eventId: textOf(record.event_id),
    eventName: textOf(record.event_name),
    eventStatus: textOf(record.event_status),
    startTime: textOrNull(record.start_time),
    state: resultState(record.state),
    preliminary: record.preliminary === true,
    lockedMessage: textOrNull(record.locked_message),
    result: optionalResult(record.result),
    groupRanks: recordsOf(record.group_ranks).map(normalizeGroupRank),
    publishedAt: textOrNull(record.published_at),
    stages: recordsOf(record.stages).map(overviewStage),
  }))

/** One event in the list of everything that the user has driven. */
export type ResultsOverviewEvent = ReturnType<typeof normalizeResultsOverview>[number]

export const normalizeResultGroups = (value: unknown): ResultGroup[] =>
  recordsOf(fieldsOf(value).groups).map(resultGroup)
