/*
 * Fetches the penalty rules of a stage and turns the server's loosely typed answer into one
 * checked shape. A request ends as one of three kinds of answer, so callers branch on kind and
 * need no catch. The tables give labels and icons for the codes within the rules and notes, and a
 * small stored list remembers which stages' penalties were viewed.
 */
import { apiRequest } from '@/server/apiRequest'
import { isForbidden } from '@/server/meaning'
import { type Fields, fieldsOf, isFields, numberOrNull, plainText, recordsOf, textOrNull } from '@/server/readers'
import { createSeenList } from '@/session/seenList'
import type { GlyphName } from '@/ui/Glyph'
import { durationText } from '@/ui/texts/localTime'

export type PenaltiesAnswer =
  | { kind: 'ok'; penalties: StagePenalties }
  /** The organiser doesn't show them yet. */
  | { kind: 'locked'; message: string }
  /** Without a status no answer came. */
  | { kind: 'error'; message: string; status: number | null }

/**
 * Two rule types share the label '漏点'. A type that isn't listed is shown by the screen as its raw
 * code.
 */
export const PENALTY_RULE_TYPE_LABELS: Record<string, string> = {
  speed_limit: '超速',
  average_speed: '控速',
  waypoint_required: '漏点',
  checkpoint: '漏点',
  stop_point: 'STOP 未停够',
  neutralization: '中立区提前走',
  section_time: '赛段超时',
}

/**
 * Keyed by the category of a note, whose codes differ from the rule types above: 'speed' here,
 * 'speed_limit' there. An unlisted category gets the screen's alert icon.
 */
export const PENALTY_CATEGORY_ICONS: Record<string, GlyphName> = {
  speed: 'speedometer-outline',
  average_speed: 'timer-outline',
  waypoint: 'location-outline',
  stop_point: 'hand-left-outline',
  neutralization: 'pause-circle-outline',
  section_time: 'hourglass-outline',
}

/** Some numbers are sent as texts. */
const numberOf = (value: unknown): number | null =>
  textOrNull(value) ? numberOrNull(Number(value)) : numberOrNull(value)

/**
 * StagePenalties is derived from what this returns, so a field added or renamed here changes the
 * type for its users too. Numbers go through numberOf, which takes '120' as well as 120.
 */
function normalizePenalties(answer: Fields) {
  const baseline = fieldsOf(answer.baseline)
  return {
    stageNo: numberOf(answer.stage_no),
    stageName: textOrNull(answer.stage_name),
    roadbookVersionNo: numberOf(answer.roadbook_version_no),
    /** As the server wrote it. */
    generatedAt: plainText(answer.generated_at),
    maxSpeedKph: numberOf(baseline.max_speed_kph),
    maxAllowedTimeSeconds: numberOf(baseline.max_allowed_time_seconds),
    targetSeconds: numberOf(baseline.target_seconds),
    roadbookDistanceM: numberOf(baseline.roadbook_distance_m),
    scoringMode: textOrNull(baseline.scoring_mode),
    notes: recordsOf(answer.rider_notes).map(({ category, label, text }) => ({
      category: plainText(category),
      label: plainText(label),
      text: plainText(text),
    })),
    rules: recordsOf(answer.rules).map((rule) => ({
      ruleType: plainText(rule.rule_type),
      name: plainText(rule.name),
      rangeLabel: plainText(rule.range_label),
      penaltySummary: textOrNull(rule.penalty_summary),
    })),
  }
}

/** How a stage is penalised, as the server derives it from the stage's roadbook. */
export type StagePenalties = ReturnType<typeof normalizePenalties>

/** Never fails. */
export async function fetchStagePenalties(
  accessToken: string,
  eventId: string,
  stageId: string,
): Promise<PenaltiesAnswer> {
  // Each part is encoded by itself, so a slash inside an id becomes %2F and can't add a segment to
  // the path.
  const path = [eventId, 'stages', stageId, 'penalties'].map(encodeURIComponent).join('/')
  try {
    const { ok, status, json, detail } = await apiRequest(`/api/v1/mobile/events/${path}`, { token: accessToken })
    // Tested before ok, because a refusal here means locked, not failed. The message is the
    // answer's detail if there is one, then locked_message inside the body's detail, then the
    // fixed text.
    if (isForbidden({ status })) {
      const said = textOrNull(fieldsOf(fieldsOf(json).detail).locked_message)
      return { kind: 'locked', message: detail ?? said ?? '罚规尚未开放。' }
    }
    // A good status with a body that isn't a record falls through to the error below, which keeps
    // that status.
    if (ok && isFields(json)) return { kind: 'ok', penalties: normalizePenalties(json) }
    return { kind: 'error', message: '罚规加载失败，请稍后重试。', status }
  } catch {
    return { kind: 'error', message: '网络不可用，请稍后重试。', status: null }
  }
}

export function formatPenaltyDuration(seconds: number | null): string {
  // Zero and negative limits count as not set and give the same dash as null or NaN. A value of
  // 59.6 passes and is formatted as 60 seconds.
  if (seconds === null || !Number.isFinite(seconds) || seconds <= 0) return '—'
  return durationText(Math.round(seconds))
}

/**
 * Both functions below must use this one list, or a mark would not be found again. Entries are
 * kept by stage id alone, without the event.
 */
const seen = createSeenList('ranvik-penalty-viewed')

/** Also true when nobody can tell, so that no start is held up. */
export const hasSeenPenalties = (stageId: string): Promise<boolean> => seen.has(stageId)
export const markPenaltiesSeen = (stageId: string): Promise<void> => seen.mark(stageId)
