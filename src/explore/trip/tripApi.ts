/*
 * Sends a signed-in user's requests to the explore server and turns the answers into typed
 * records. Everything but the tile address goes through askMe, which calls the server, hands an
 * accepted answer to a reader and throws a TripRequestError when the answer is refused or the
 * reader gives null. Posts about a running journey go through post, and those whose caller needs
 * the new state through postForJourney, which may ask for the journey a second time. Nothing is
 * kept between calls: token and journey id are passed in each time.
 */
import { appendFile } from '@/platform/storage/byteFiles'
import { type ApiRequest, apiRequest } from '@/server/apiRequest'
import { appConfig } from '@/server/appConfig'
import { isForbidden, isNotFound, isUnjudged } from '@/server/meaning'
import { fieldsOf, numberOrNull, plainText, recordsOf } from '@/server/readers'
import type { LocalCheckin, LocalMedia, LocalTaskResult, TrackPoint } from '../journey/localJourney'
import { type ExploreTrip, normalizeLine, normalizeTrip, type Position, type TravelMode } from './exploreTrip'
import { normalizeJourney, type ServerJourney } from './serverJourney'
import type { UploadScope } from './uploadScope'

// The signed-in user's side of the explore server: prepared trips, and journeys with everything they send.

/** The server answered with a refusal. That it wasn't reached is a `NetworkRequestError` instead. */
export class TripRequestError extends Error {
  override name = 'TripRequestError'

  constructor(
    /** The server's own words. */
    readonly detail: string | null,
    readonly status: number,
  ) {
    // An error always has a message to show, but detail stays null when the server gave no words,
    // because isTripRefused tells a real refusal from a wordless 404 by it. The constant stands
    // below the class and is read only when an error is made.
    super(detail ?? FAILED)
  }
}

const FAILED = '请求没成功，请稍后再试'

/** Whether the server will never take what it refused. The right to take part may be given later. */
export const isPermanentTripError = (error: unknown): error is TripRequestError =>
  error instanceof TripRequestError && !isUnjudged(error) && !isForbidden(error)

/** Whether the server won't let the user go this way. A service that is being replaced answers 404 too, without a word. */
export const isTripRefused = (error: unknown): error is TripRequestError =>
  error instanceof TripRequestError && (isForbidden(error) || (isNotFound(error) && error.detail !== null))

/**
 * Null is the reader's way to say that an accepted answer is unusable. The error then carries the
 * status of that answer, so a TripRequestError may well hold a 200. When there is no record to
 * give, a reader must therefore return something other than null, as the uploads do with true.
 */
async function askMe<T>(path: string, request: ApiRequest, read: (json: unknown) => T | null): Promise<T> {
  const base = `${appConfig.exploreApiBaseUrl}/api/explore/v1/me`
  // The base comes after the spread, so no request can send its token to another address through
  // this function.
  const answer = await apiRequest(path, { ...request, base })
  const record = answer.ok ? read(answer.json) : null
  if (record === null) throw new TripRequestError(answer.detail, answer.status)
  return record
}

/**
 * Makes an id fit into one segment of a path or one value of a query: "j/1" becomes "j%2F1".
 */
const id = encodeURIComponent

/** An answer without the journey's id is a failure, whatever its status says. */
function journeyOf(json: unknown): ServerJourney | null {
  const journey = normalizeJourney(json)
  return journey.id ? journey : null
}

/**
 * As with journeys, an answer without the id of its route counts as a failure, so callers never
 * get an empty trip.
 */
function tripOf(json: unknown): ExploreTrip | null {
  const trip = normalizeTrip(json)
  return trip.routeId ? trip : null
}

type Token = string | null

/**
 * Only the journey's id is encoded. The path after it is put in as it stands, so it has to be
 * fixed text such as 'task-results'.
 */
const post = <T>(journeyId: string, path: string, request: ApiRequest, read: (json: unknown) => T | null) =>
  askMe(`/journeys/${id(journeyId)}/${path}`, { ...request, method: 'POST', answerMayBeEmpty: 'with 204' }, read)

/** Gives the journey as it is afterwards. Where the server only says that it's done, it is asked. */
async function postForJourney(journeyId: string, path: string, token: Token, body: object): Promise<ServerJourney> {
  // An empty answer is a success here, but null would make askMe throw, so it is turned into the
  // word 'done' first.
  const read = (json: unknown) => (json === null ? 'done' : journeyOf(json))
  const answer = await post(journeyId, path, { token, body }, read)
  // The second request can fail after the first was accepted. An error from here therefore doesn't
  // prove that the server didn't take the post.
  return answer === 'done' ? fetchJourney(journeyId, token) : answer
}

/**
 * With a journey id the query names that journey. A missing or empty one leaves the query out
 * altogether.
 */
export const fetchTrip = (routeId: string, token: Token, journeyId?: string): Promise<ExploreTrip> =>
  askMe(`/routes/${id(routeId)}/trip${journeyId ? `?journey_id=${id(journeyId)}` : ''}`, { token }, tripOf)

export interface NewJourney {
  clientJourneyId: string
  routeId: string
  uploadScope: UploadScope
  startedAt: string
  deviceId?: string
  appVersion?: string
  roadbookVersionId?: string
  snapshotToken?: string | null
}

/**
 * Empty and null optional values become undefined, which JSON leaves out, so the server sees no
 * field at all instead of an empty one. The answer must hold the journey itself, since before it
 * there is no id to ask with.
 */
export const startJourney = (token: Token, journey: NewJourney): Promise<ServerJourney> =>
  askMe(
    '/journeys',
    {
      method: 'POST',
      token,
      body: {
        client_journey_id: journey.clientJourneyId,
        route_id: journey.routeId,
        upload_scope: journey.uploadScope,
        started_at: journey.startedAt,
        device_id: journey.deviceId || undefined,
        app_version: journey.appVersion || undefined,
        roadbook_version_id: journey.roadbookVersionId || undefined,
        snapshot_token: journey.snapshotToken || undefined,
      },
    },
    journeyOf,
  )

export const fetchJourney = (journeyId: string, token: Token): Promise<ServerJourney> =>
  askMe(`/journeys/${id(journeyId)}`, { token }, journeyOf)

/**
 * Records without an id are dropped one by one instead of failing the whole list: of three
 * journeys with one nameless, two are returned. An accepted answer never throws for its content,
 * since the reader gives a list and not null.
 */
export const fetchMyJourneys = (token: Token, routeId?: string): Promise<ServerJourney[]> =>
  askMe(`/journeys${routeId ? `?route_id=${id(routeId)}` : ''}`, { token }, (json) =>
    recordsOf(fieldsOf(json).journeys).flatMap((journey) => journeyOf(journey) ?? []),
  )

/** Five hundred of them have the size of a small picture; while they don't arrive, check-ins wait behind them. */
const POINTS_TIMEOUT_MS = 60_000

/**
 * The result says only that the server accepted the batch. The reader gives true without looking
 * at the answer, so an empty one will do as well. An empty list of points is sent too; nothing is
 * skipped here.
 */
export async function uploadTripPoints(
  token: Token,
  journeyId: string,
  clientTrackId: string,
  points: readonly TrackPoint[],
): Promise<void> {
  const body = {
    client_track_id: clientTrackId,
    points: points.map((point) => ({
      sequence_no: point.sequenceNo,
      device_time: point.deviceTime,
      lat: point.lat,
      lng: point.lng,
      accuracy_m: point.accuracyM,
      speed_mps: point.speedMps,
      is_mock: point.isMock,
    })),
  }
  await post(journeyId, 'points', { token, body, timeoutMs: POINTS_TIMEOUT_MS }, () => true)
}

/**
 * The place and the media ids keep the types of the locally stored check-in, so a change there
 * shows up here when compiling. A missing isMock is sent as false.
 */
export interface SentCheckin
  extends Pick<LocalCheckin, 'pointKey' | 'lat' | 'lng' | 'accuracyM' | 'source' | 'mediaClientIds'> {
  clientCheckinId: string
  checkinAt: string
  isMock?: boolean
}

export const postCheckin = (token: Token, journeyId: string, checkin: SentCheckin): Promise<ServerJourney> =>
  postForJourney(journeyId, 'checkins', token, {
    client_checkin_id: checkin.clientCheckinId,
    point_key: checkin.pointKey,
    checkin_at: checkin.checkinAt,
    lat: checkin.lat,
    lng: checkin.lng,
    accuracy_m: checkin.accuracyM,
    source: checkin.source,
    is_mock: checkin.isMock ?? false,
    media_client_ids: checkin.mediaClientIds,
  })

export interface SentTaskResult extends Pick<LocalTaskResult, 'pointKey' | 'answerText' | 'mediaClientIds'> {
  clientResultId: string
  completedAt: string
}

export const postTaskResult = (token: Token, journeyId: string, result: SentTaskResult): Promise<ServerJourney> =>
  postForJourney(journeyId, 'task-results', token, {
    client_result_id: result.clientResultId,
    point_key: result.pointKey,
    answer_text: result.answerText,
    media_client_ids: result.mediaClientIds,
    completed_at: result.completedAt,
  })

export interface SentMedia extends Pick<LocalMedia, 'kind' | 'pointKey' | 'lat' | 'lng' | 'localUri'> {
  clientMediaId: string
  capturedAt: string
}

/** A photo has half a megabyte, and may come from where two bars are a good day. */
const PHOTO_TIMEOUT_MS = 120_000

/**
 * Sends one file with its facts as a multipart form. The name of the file is made from the
 * client's id, so "m-1" is sent as "m-1.jpg".
 */
export async function uploadTripMedia(token: Token, journeyId: string, media: SentMedia): Promise<void> {
  const body = new FormData()
  body.append('client_media_id', media.clientMediaId)
  body.append('kind', media.kind)
  // A picture that belongs to no point goes without this field, because a form would turn null
  // into the text "null".
  if (media.pointKey) body.append('point_key', media.pointKey)
  body.append('captured_at', media.capturedAt)
  // The comparison with null matters: a latitude or longitude of 0 is a real place and has to be
  // sent.
  if (media.lat !== null) body.append('lat', String(media.lat))
  if (media.lng !== null) body.append('lng', String(media.lng))
  // The file has to be in the form before it is posted, hence the await.
  await appendFile(body, 'file', media.localUri, { name: `${media.clientMediaId}.jpg`, type: 'image/jpeg' })
  await post(journeyId, 'media', { token, body, timeoutMs: PHOTO_TIMEOUT_MS }, () => true)
}

export const postPause = (token: Token, journeyId: string, at: string): Promise<ServerJourney> =>
  postForJourney(journeyId, 'pause', token, { at })

export const postResume = (token: Token, journeyId: string, at: string): Promise<ServerJourney> =>
  postForJourney(journeyId, 'resume', token, { at })

/**
 * Without distanceM the field is left out of the JSON, whereas a null reason is sent as null.
 */
export interface SentFinish {
  endedAt: string
  early: boolean
  reason: string | null
  distanceM?: number
}

export const postFinish = (token: Token, journeyId: string, finish: SentFinish): Promise<ServerJourney> =>
  postForJourney(journeyId, 'finish', token, {
    ended_at: finish.endedAt,
    early: finish.early,
    reason: finish.reason,
    distance_m: finish.distanceM,
  })

export const postUploadScope = (token: Token, journeyId: string, scope: UploadScope): Promise<ServerJourney> =>
  postForJourney(journeyId, 'upload-scope', token, { upload_scope: scope })

/**
 * Never gives null, so an accepted answer always makes a plan, however little it holds. A missing
 * distance becomes 0, while a missing duration stays null and can be told from a short one.
 * RoutePlan is derived from what is returned here, so a field added or renamed changes the type
 * for all its users.
 */
function parseRoutePlan(json: unknown) {
  const plan = fieldsOf(json)
  return {
    line: normalizeLine(plan.geometry),
    distanceM: numberOrNull(plan.distance_m) ?? 0,
    durationS: numberOrNull(plan.duration_s),
    steps: recordsOf(plan.steps).map(({ move, road, note }) => ({
      move: plainText(move),
      road: plainText(road),
      note: plainText(note),
    })),
  }
}
/** A way that the server planned. */
export type RoutePlan = ReturnType<typeof parseRoutePlan>

export function fetchRoutePlan(
  token: Token,
  { from, to, mode }: { from: Position; to: Position; mode: TravelMode },
): Promise<RoutePlan> {
  // URLSearchParams takes text, so the coordinates are converted first. It also does the encoding,
  // which is why id isn't used here.
  const query = new URLSearchParams({
    from_lat: String(from.lat),
    from_lng: String(from.lng),
    to_lat: String(to.lat),
    to_lng: String(to.lng),
    mode,
  })
  return askMe(`/route-plan?${query}`, { token }, parseRoutePlan)
}

/** The address of a map tile, which is given to signed-in users alone. */
export const tileUrl = (layer: string, z: number, x: number, y: number): string =>
  `${appConfig.exploreApiBaseUrl}/api/explore/v1/map-tiles/${layer}/${z}/${x}/${y}`
