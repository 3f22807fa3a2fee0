/*
 * Holds the requests about contributions: listing, reading, sending and withdrawing them,
 * uploading their photos and files, and finding places and lines for them. Each request names its
 * path, the words for a failure and a `read` function that turns the JSON into a type of the app
 * or, where something essential is lacking, into null. Most go through `me`, which sets the base
 * address, while the finished journeys come from `fetchMobile` directly. Uploads and lines have
 * longer time limits of their own.
 */
import type { PickedFile } from '@/platform/otherApps/documentPicker'
import { appendFile } from '@/platform/storage/byteFiles'
import { fetchRecord } from '@/server/apiRequest'
import { appConfig } from '@/server/appConfig'
import { confirmed } from '@/server/confirmed'
import { fetchMobile } from '@/server/mobileApi'
import { fieldsOf, isFields, numberOrNull, recordsOf, textOf, textOrNull } from '@/server/readers'
import type { RouteDraft, RouteDraftPhoto, RoutePlace, RouteSourceFile, Transport } from './routeDraft'
import { type LinePoint, parseLine } from './routeLine'
import {
  parseDetail,
  parsePhoto,
  parseSubmissionList,
  placeOnWire,
  type RouteSubmissionDetail,
  type RouteSubmissionList,
  toPayload,
} from './routeSubmission'

/** Ten megabytes through a weak network. */
const UPLOAD_TIMEOUT_MS = 180_000

/** Thousands of points, either way. */
const LINE_TIMEOUT_MS = 120_000

/**
 * `base` comes after the spread, so a request can't replace it.
 */
const me: typeof fetchMobile = (path, request) =>
  fetchRecord(path, { ...request, base: `${appConfig.exploreApiBaseUrl}/api/explore/v1/me` })

const id = encodeURIComponent
const LOAD_FAILED = '投稿加载失败，请稍后再试。'

export const fetchMySubmissions = (token: string): Promise<RouteSubmissionList> =>
  me('/route-submissions', { token, fallback: LOAD_FAILED, read: parseSubmissionList })

/** Nothing counts as a submission without its id. */
function submissionOf(json: unknown): RouteSubmissionDetail | null {
  // Parsing fills every gap with defaults, so even an empty answer would look like a detail. The
  // id tells them apart.
  const detail = parseDetail(json)
  return detail.id ? detail : null
}

export const fetchSubmission = (token: string, submissionId: string): Promise<RouteSubmissionDetail> =>
  me(`/route-submissions/${id(submissionId)}`, {
    token,
    timeoutMs: LINE_TIMEOUT_MS,
    fallback: LOAD_FAILED,
    read: submissionOf,
  })

/**
 * A draft with an id replaces that contribution by PUT, which may be repeated. Without one, POST
 * makes a new contribution each time it arrives, which is why `submitContribution` looks for an
 * earlier arrival before sending again.
 */
export const submitDraft = (token: string, draft: RouteDraft): Promise<RouteSubmissionDetail> =>
  me(draft.submissionId ? `/route-submissions/${id(draft.submissionId)}` : '/route-submissions', {
    method: draft.submissionId ? 'PUT' : 'POST',
    token,
    body: toPayload(draft),
    timeoutMs: LINE_TIMEOUT_MS,
    fallback: '提交没有成功，请稍后再试。',
    read: submissionOf,
  })

export async function withdrawSubmission(token: string, submissionId: string): Promise<void> {
  const request = { method: 'POST', answerMayBeEmpty: true, fallback: '撤回没有成功，请稍后再试。' } as const
  // The second function finds out whether the withdrawal took place when the answer to the first
  // doesn't tell. It gives null, not false, as long as the status is another one.
  await confirmed(
    () => me(`/route-submissions/${id(submissionId)}/withdraw`, { token, ...request, read: () => true }),
    async () => (await fetchSubmission(token, submissionId)).status === 'withdrawn' || null,
  )
}

/** A picture that was made small enough already. */
export async function uploadSubmissionPhoto(token: string, localUri: string): Promise<RouteDraftPhoto> {
  const body = new FormData()
  await appendFile(body, 'file', localUri, { name: 'photo.jpg', type: 'image/jpeg' })
  return me('/route-submission-photos', {
    method: 'POST',
    token,
    body,
    timeoutMs: UPLOAD_TIMEOUT_MS,
    fallback: '照片上传失败，请重试。',
    // `localUri` is the file that was uploaded. The editor replaces it once it has a lasting copy.
    read: (json) => {
      const photo = parsePhoto(fieldsOf(json))
      return photo.key ? { ...photo, localUri } : null
    },
  })
}

export async function uploadSubmissionFile(token: string, file: PickedFile): Promise<RouteSourceFile> {
  const body = new FormData()
  await appendFile(body, 'file', file.place, { name: file.name, type: file.type ?? 'application/octet-stream' })
  return me('/route-submission-files', {
    method: 'POST',
    token,
    body,
    timeoutMs: UPLOAD_TIMEOUT_MS,
    fallback: '文件没传上去，请重试。',
    read: (json) => {
      const { key, name, size } = fieldsOf(json)
      // A size that isn't a number becomes 0, and a missing name is taken from the picked file.
      // Only the key is indispensable, since the draft refers to the file by it.
      return key ? { key: String(key), name: textOf(name) || file.name, size: Number(size) || 0 } : null
    },
  })
}

/**
 * Has all that a `RoutePlace` has, with an empty note, so a hit can become a place of the route as
 * it is.
 */
export interface PlaceHit extends RoutePlace {
  address: string
  district: string
}

/** A place that isn't anywhere can't be on a route. */
export const searchPlaces = (token: string, query: string, city: string | null): Promise<PlaceHit[]> =>
  me(`/route-submission-places?${new URLSearchParams({ q: query, ...(city && { city }) })}`, {
    token,
    fallback: '地点搜索失败，请稍后再试。',
    read: (json) =>
      recordsOf(json).flatMap(({ name, address, district, ...at }) => {
        // A text like "108.9" becomes 108.9. An empty text gives null, where `Number('')` alone
        // would give 0 and put the place on the equator or the prime meridian.
        const [lng, lat] = [coordinate(at.lng), coordinate(at.lat)]
        const texts = { name: textOf(name), address: textOf(address), district: textOf(district), note: '' }
        // Compared with null because 0 is a valid coordinate.
        return lng === null || lat === null ? [] : [{ ...texts, lng, lat }]
      }),
  })

/** Map services write their numbers as texts as well. */
const coordinate = (value: unknown): number | null =>
  typeof value === 'string' && value.trim() !== '' ? numberOrNull(Number(value)) : numberOrNull(value)

/**
 * `placeOnWire` is called through an arrow function; passed to `map` directly, it would get the
 * index as its note.
 */
export const planLine = (token: string, transport: Transport, places: RoutePlace[]) =>
  me('/route-submission-plan', {
    method: 'POST',
    token,
    body: { transport_mode: transport, points: places.map((place) => placeOnWire(place)) },
    timeoutMs: LINE_TIMEOUT_MS,
    fallback: '路线生成失败，换几个点再试。',
    read: (json) => {
      const { line, distance_m, duration_s } = fieldsOf(json)
      // A missing distance becomes 0 but a missing duration stays null. The duration is in
      // seconds, while a draft counts minutes.
      return { line: parseLine(line), distanceM: numberOrNull(distance_m) ?? 0, durationS: numberOrNull(duration_s) }
    },
  })
export type PlannedLine = Awaited<ReturnType<typeof planLine>>

export const fetchMyTracks = (token: string) =>
  fetchMobile('/my-tracks', {
    token,
    fallback: '旅程加载失败，请稍后再试。',
    // A journey without an id is left out, as its line couldn't be asked for.
    read: (json) =>
      recordsOf(fieldsOf(json).items)
        .map((track) => ({
          id: textOf(track.id),
          title: textOf(track.title) || '旅程',
          eventName: textOrNull(track.event_name),
          stageName: textOrNull(track.stage_name),
          startedAt: textOrNull(track.started_at),
          distanceM: numberOrNull(track.distance_m),
        }))
        .filter((track) => track.id !== ''),
  })

/** A finished journey of the user. */
export type MyTrackSummary = Awaited<ReturnType<typeof fetchMyTracks>>[number]

export const fetchMyTrackLine = (token: string, trackId: string): Promise<LinePoint[]> =>
  fetchMobile(`/my-tracks/${id(trackId)}/line`, {
    token,
    timeoutMs: LINE_TIMEOUT_MS,
    fallback: '这段旅程的轨迹加载失败。',
    // An answer that isn't a record gives null instead of an empty line. Within a record,
    // `parseLine` drops the points that lack two finite numbers.
    read: (json) => (isFields(json) ? parseLine(json.line) : null),
  })
