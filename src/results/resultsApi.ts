/*
 * Fetches a user's results from the server and hands them on as typed records. Each exported
 * function builds a path, and getJson sends it with the access token, turns a refusal into a
 * ResultsRequestError and passes the raw JSON through the normalizer it was given. Nothing is kept
 * between calls, so callers do their own caching.
 */
import { AnswerError, apiRequest } from '@/server/apiRequest'
import {
  type MyResults,
  normalizeMyResults,
  normalizeResultGroups,
  normalizeResultsOverview,
  normalizeStandings,
  type ResultGroup,
  type ResultsOverviewEvent,
  type Standings,
} from './resultRecords'
import { normalizeStageDetail, type StageResultDetail } from './stageResultDetail'

/** The server's refusal. For one's own result of a stage 404 means "not published", 403 "not open yet". */
export class ResultsRequestError extends AnswerError {
  override name = 'ResultsRequestError'
}

async function getJson<T>(
  path: string,
  { token, fallback, read }: { token: string; fallback: string; read: (json: unknown) => T },
): Promise<T> {
  const answer = await apiRequest(`/api/v1/mobile${path}`, { token })
  // The server's own detail goes first, and the fallback steps in only when it is null or
  // undefined. The status goes along so that a caller can tell 404 from 403.
  if (!answer.ok) throw new ResultsRequestError(answer.detail ?? fallback, answer.status)
  return read(answer.json)
}

/**
 * Encoding keeps a slash or question mark in the id from changing the path.
 */
const resultsOf = (eventId: string) => `/events/${encodeURIComponent(eventId)}/results`

export const fetchMyResults = (accessToken: string, eventId: string): Promise<MyResults> =>
  getJson(`${resultsOf(eventId)}/me`, { token: accessToken, fallback: '成绩加载失败。', read: normalizeMyResults })

/** Without a stage: the board of the whole event. */
export function fetchStandings(
  accessToken: string,
  { eventId, groupId, stageId }: { eventId: string; groupId: string; stageId?: string | null },
): Promise<Standings> {
  // A null, undefined or empty stageId spreads to nothing, so stage_id is left out instead of
  // being sent as the text "null". Group g1 with stage s2 gives group_id=g1&stage_id=s2.
  const query = new URLSearchParams({ group_id: groupId, ...(stageId && { stage_id: stageId }) })
  return getJson(`${resultsOf(eventId)}/standings?${query}`, {
    token: accessToken,
    fallback: '组别成绩加载失败。',
    read: normalizeStandings,
  })
}

export const fetchMyStageDetail = (
  accessToken: string,
  { eventId, stageId }: { eventId: string; stageId: string },
): Promise<StageResultDetail> =>
  getJson(`${resultsOf(eventId)}/me/stages/${encodeURIComponent(stageId)}`, {
    token: accessToken,
    fallback: '赛段成绩加载失败。',
    read: normalizeStageDetail,
  })

/** Every event that the user has driven in. */
export const fetchResultsOverview = (accessToken: string): Promise<ResultsOverviewEvent[]> =>
  getJson('/results/overview', { token: accessToken, fallback: '成绩加载失败。', read: normalizeResultsOverview })

/** The user's own groups. */
export const fetchResultGroups = (accessToken: string, eventId: string): Promise<ResultGroup[]> =>
  getJson(`${resultsOf(eventId)}/groups`, {
    token: accessToken,
    fallback: '组别加载失败。',
    read: normalizeResultGroups,
  })
