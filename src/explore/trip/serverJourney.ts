/*
 * Turns the server's snake_case answer about a run into a record in which each field is present,
 * whatever came in. `normalizeJourney` reads the top level and hands check-ins, stamp book and
 * board to readers of their own. The types are derived from what these readers return, so a change
 * to a reader changes the type with it. `storedServerJourney` fills up a stored record from a
 * journey read out of nothing, with one empty check-in as the pattern for the list.
 */
import {
  type Fields,
  fieldsOf,
  isFields,
  numberOrNull,
  oneOf,
  plainText,
  recordsOf,
  textOrNull,
} from '@/server/readers'
import { withDefaults } from '@/server/storedRecords'
import { UPLOAD_SCOPES } from './uploadScope'

/**
 * Null means that the server hasn't said, which differs from false. A 0 or a "yes" isn't converted
 * but gives null too.
 */
const flagOrNull = (value: unknown): boolean | null => (typeof value === 'boolean' ? value : null)

/**
 * Counts that can start from nothing, such as distance and photos, fall back to 0, whereas score,
 * rank and duration stay null, so that a missing result isn't taken for a result of 0. An unknown
 * upload scope is read as "full". Trips use this reader as well, for the run that is still open.
 */
export function normalizeJourney(value: unknown) {
  const journey = fieldsOf(value)
  return {
    id: plainText(journey.id),
    clientJourneyId: plainText(journey.client_journey_id),
    uploadScope: oneOf(journey.upload_scope, UPLOAD_SCOPES, 'full'),
    routeId: plainText(journey.route_id),
    activityId: plainText(journey.activity_id),
    routeName: plainText(journey.route_name),
    activityName: plainText(journey.activity_name),
    /** "active" while the run is under way, "finished" once it has ended. */
    status: textOrNull(journey.status) ?? 'active',
    startedAt: plainText(journey.started_at),
    endedAt: textOrNull(journey.ended_at),
    /** While the journey is paused. */
    pausedAt: textOrNull(journey.paused_at),
    pausedSeconds: numberOrNull(journey.paused_seconds) ?? 0,
    distanceM: numberOrNull(journey.distance_m) ?? 0,
    checkins: recordsOf(journey.checkins).map(normalizeCheckin),
    taskResults: recordsOf(journey.task_results).map(({ point_key, status }) => ({
      pointKey: plainText(point_key),
      status: plainText(status),
    })),
    score: numberOrNull(journey.score),
    fullScore: numberOrNull(journey.full_score),
    completed: flagOrNull(journey.completed),
    completedReason: textOrNull(journey.completed_reason),
    durationSeconds: numberOrNull(journey.duration_seconds),
    endedEarly: flagOrNull(journey.ended_early),
    rank: numberOrNull(journey.rank),
    rankTotal: numberOrNull(journey.rank_total),
    rankOfficial: journey.rank_official === true,
    missed: recordsOf(journey.missed).map((item) => ({
      pointKey: plainText(item.point_key),
      name: plainText(item.name),
      value: numberOrNull(item.value) ?? 0,
      required: item.required === true,
      what: item.what === 'task' ? ('task' as const) : ('point' as const),
    })),
    photoCount: numberOrNull(journey.photo_count) ?? 0,
    stamps: recordsOf(journey.stamps).map((stamp) => ({
      code: plainText(stamp.code),
      name: plainText(stamp.name),
      city: textOrNull(stamp.city),
      new: stamp.new === true,
    })),
    stampBook: normalizeStampBook(journey.stamp_book),
    board: normalizeBoard(journey.board),
  }
}
/** The server's record of one run of a route. Times are ISO texts. */
export type ServerJourney = ReturnType<typeof normalizeJourney>

/**
 * Taken from the server's list, so that the forecast made on the phone in `completion.ts` has the
 * same shape as the `missed` of a finished journey.
 */
export type MissingItem = ServerJourney['missed'][number]

/**
 * A check-in without a key or status is kept, with empty texts, so code that compares the status
 * must expect a value other than the three named.
 */
const normalizeCheckin = (checkin: Fields) => ({
  pointKey: plainText(checkin.point_key),
  /** "valid", "invalid" or "pending". */
  status: plainText(checkin.status),
  checkinAt: plainText(checkin.checkin_at),
  /** "manual" or "auto". */
  source: plainText(checkin.source),
  verdictNote: textOrNull(checkin.verdict_note),
})

/** As an earlier version of the app may have stored it. */
export const storedServerJourney = (journey: unknown): ServerJourney =>
  withDefaults(journey, { ...normalizeJourney({}), checkins: [normalizeCheckin({})] })

function normalizeStampBook(value: unknown) {
  // An array passes here although it has none of the fields: `[]` gives a book with no city and 0
  // of 0 stamps, while null or a text gives no book at all.
  if (!isFields(value) && !Array.isArray(value)) return null
  const { city, collected, total } = fieldsOf(value)
  return { city: plainText(city), collected: numberOrNull(collected) ?? 0, total: numberOrNull(total) ?? 0 }
}

/** @public */
export function normalizeBoard(value: unknown) {
  const board = fieldsOf(value)
  const distanceRank = numberOrNull(board.distance_rank)
  // The board stands or falls with this rank: if it is 0 or missing, the other numbers are dropped
  // too. Whoever holds a board can thus rely on `distanceRank`, but must still expect null for
  // `checkinRank`, `distanceRankBefore` and `gapToNextM`.
  if (!distanceRank) return null
  return {
    city: plainText(board.city),
    distanceM: numberOrNull(board.distance_m) ?? 0,
    distanceRank,
    distanceRankBefore: numberOrNull(board.distance_rank_before),
    gapToNextM: numberOrNull(board.gap_to_next_m),
    checkinCount: numberOrNull(board.checkin_count) ?? 0,
    checkinRank: numberOrNull(board.checkin_rank),
    people: numberOrNull(board.people) ?? 0,
  }
}
/** Where the user stands on the week's distance board of a city. */
export type JourneyBoard = NonNullable<ReturnType<typeof normalizeBoard>>
