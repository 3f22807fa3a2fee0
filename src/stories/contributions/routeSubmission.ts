/*
 * Translates contributions between the server's snake_case JSON and the types of the app. Coming
 * in, `parseBrief` reads the fields of a list entry, and `parseDetail` spreads the same fields and
 * adds the line, places and photos. `draftFromDetail` then makes an editable draft of a detail,
 * and `toPayload` turns a draft into the body that is sent. The parsers fill gaps with defaults
 * and don't judge whether a record is usable, so a caller that needs an id or a key has to look
 * for it.
 */
import { squeeze } from '@/accounts/profile/profileText'
import { now as currentTime } from '@/platform/clock'
import {
  type Fields,
  fieldsOf,
  listOf,
  numberOrNull,
  oneOf,
  plainText,
  recordsOf,
  textOrNull,
  textsOf,
} from '@/server/readers'
import { cutText } from '@/ui/texts/cutText'
import {
  DIFFICULTIES,
  emptyDraft,
  INTENDED_USES,
  type IntendedUse,
  isFilled,
  labelOf,
  type RouteDraft,
  type RouteDraftPhoto,
  type RoutePlace,
  type RouteSource,
  SEASONS,
  TRANSPORTS,
} from './routeDraft'
import { decimate, lineLength, parseLine } from './routeLine'

export function parseBrief(value: unknown) {
  const raw = fieldsOf(value)
  // Kept as the server's text, while the label falls back to one of the two known uses: an unknown
  // use without a label of its own keeps its text but is labelled like "explore".
  const intendedUse = textOrNull(raw.intended_use) ?? 'explore'
  return {
    id: plainText(raw.id),
    name: plainText(raw.name),
    /** "pending", "needs_info", "adopted", "rejected", "withdrawn" */
    status: textOrNull(raw.status) ?? 'pending',
    statusLabel: plainText(raw.status_label),
    intendedUse,
    intendedUseLabel:
      textOrNull(raw.intended_use_label) ?? labelOf(INTENDED_USES, intendedUse === 'race' ? 'race' : 'explore'),
    transportLabel: plainText(raw.transport_label),
    distanceM: numberOrNull(raw.distance_m) ?? 0,
    region: textOrNull(raw.region),
    thumbLine: parseLine(raw.thumb_line),
    reviewNote: textOrNull(raw.review_note),
    rejectReasonLabel: textOrNull(raw.reject_reason_label),
    /** The explore route that came of it. */
    routeId: textOrNull(raw.route_id),
    routePublished: raw.route_published === true,
    adoptedEventName: textOrNull(raw.adopted_event_name),
    /** "pending", "failed" or "manual" while a file is being made into a line. */
    lineStatus: textOrNull(raw.line_status),
    lineStatusLabel: textOrNull(raw.line_status_label),
    submittedAt: plainText(raw.submitted_at),
    reviewedAt: textOrNull(raw.reviewed_at),
    updatedAt: plainText(raw.updated_at),
  }
}

/** A contribution that the server has. */
export type RouteSubmission = ReturnType<typeof parseBrief>

/**
 * An answer without the counts reads as 0 open of 5 allowed.
 */
export function parseSubmissionList(value: unknown) {
  const raw = fieldsOf(value)
  return {
    items: listOf(raw.items).map(parseBrief),
    /** How many are under review, and how many may be at once. */
    openCount: numberOrNull(raw.open_count) ?? 0,
    maxOpen: numberOrNull(raw.max_open) ?? 5,
  }
}

export type RouteSubmissionList = ReturnType<typeof parseSubmissionList>

/**
 * A missing coordinate becomes 0 and the place keeps its position in the list, unlike in
 * `searchPlaces`, which leaves such a hit out.
 */
const placeOf = (raw: Fields): RoutePlace => ({
  name: plainText(raw.name),
  lng: numberOrNull(raw.lng) ?? 0,
  lat: numberOrNull(raw.lat) ?? 0,
  note: plainText(raw.note),
})

/**
 * Sets no `localUri`, since the server knows nothing of files on the phone. The upload adds it
 * afterwards, and the editor deletes a file only for photos that have one.
 */
export const parsePhoto = (raw: Fields): RouteDraftPhoto => ({
  key: plainText(raw.key),
  thumbKey: plainText(raw.thumb_key),
  width: numberOrNull(raw.width),
  height: numberOrNull(raw.height),
})

export function parseDetail(value: unknown) {
  const raw = fieldsOf(value)
  // Only a key makes this a file. Without one `sourceFile` is null, even if a name or a size came
  // along.
  const file = fieldsOf(raw.source_file)
  return {
    ...parseBrief(value),
    source: textOrNull(raw.source) ?? 'places',
    sourceRef: textOrNull(raw.source_ref),
    durationMinutes: numberOrNull(raw.duration_minutes),
    difficulty: textOrNull(raw.difficulty) ?? 'easy',
    seasons: textsOf(raw.seasons),
    transport: textOrNull(raw.transport_mode) ?? 'drive',
    tagline: plainText(raw.tagline),
    highlights: listOf(raw.highlights).map(String),
    description: plainText(raw.description),
    notice: plainText(raw.notice),
    places: recordsOf(raw.places).map(placeOf),
    line: parseLine(raw.line),
    photos: recordsOf(raw.photos).map(parsePhoto),
    authorName: plainText(raw.author_name),
    sourceFile: textOrNull(file.key)
      ? { key: plainText(file.key), name: plainText(file.name), size: numberOrNull(file.size) ?? 0 }
      : null,
  }
}

export type RouteSubmissionDetail = ReturnType<typeof parseDetail>

/**
 * `draftFromDetail` checks the server's texts against these keys. An unknown use or transport
 * becomes null, an unknown difficulty "easy", and an unknown season drops out of the list.
 */
const keysOf = <Key>(options: readonly { key: Key }[]): Key[] => options.map(({ key }) => key)

/**
 * The type proves that these are sources, not that none is lacking. A new `RouteSource` has to be
 * added here too, or drafts made from the server's answer lose it and get null.
 */
const SOURCES: RouteSource[] = ['journey', 'places', 'file', 'gpx']

/**
 * A file goes by its own name and places need no label. Any other source gets a fixed text, as the
 * detail has only a reference for it.
 */
function sourceLabelOf({ source, sourceFile }: RouteSubmissionDetail): string {
  if (source === 'file') return sourceFile?.name ?? ''
  return source === 'places' ? '' : '上次提交的线'
}

/** The draft that changes a contribution under review. The terms have to be accepted each time. */
export const draftFromDetail = (detail: RouteSubmissionDetail, now = currentTime()): RouteDraft => ({
  ...emptyDraft(now),
  submissionId: detail.id,
  intendedUse: oneOf(detail.intendedUse, keysOf(INTENDED_USES), null) as IntendedUse | null,
  source: oneOf(detail.source, SOURCES, null),
  sourceRef: detail.sourceRef,
  sourceLabel: sourceLabelOf(detail),
  sourceFile: detail.sourceFile,
  line: detail.line,
  distanceM: detail.distanceM || lineLength(detail.line),
  places: detail.places,
  name: detail.name,
  transport: oneOf(detail.transport, keysOf(TRANSPORTS), null),
  region: detail.region ?? '',
  durationMinutes: detail.durationMinutes,
  difficulty: oneOf(detail.difficulty, keysOf(DIFFICULTIES), 'easy'),
  seasons: detail.seasons.flatMap((season) => oneOf(season, keysOf(SEASONS), null) ?? []),
  tagline: detail.tagline,
  highlights: detail.highlights.length > 0 ? detail.highlights : [''],
  description: detail.description,
  notice: detail.notice,
  photos: detail.photos,
  photosOwned: detail.photos.length > 0,
  authorName: detail.authorName,
})

/**
 * Counted in whatever unit `cutText` uses; longer texts are cut on sending, while the draft keeps
 * them whole.
 */
const PLACE_NAME_MAX = 40
const PLACE_NOTE_MAX = 60

/**
 * What is sent depends on the source: places only for "places", the file only for "file", and a
 * line for everything but "file", thinned to 5000 points at most. The name is trimmed just as
 * `submitContribution` trims the one it remembers; if the two differed, a contribution that
 * arrived wouldn't be recognised by its name. The id isn't in the body, because `submitDraft` puts
 * it into the path.
 */
export const toPayload = (draft: RouteDraft) => ({
  intended_use: draft.intendedUse,
  source: draft.source,
  source_ref: draft.sourceRef,
  name: draft.name.trim(),
  transport_mode: draft.transport,
  region: draft.region.trim(),
  duration_minutes: draft.durationMinutes,
  difficulty: draft.difficulty,
  seasons: draft.seasons,
  tagline: draft.tagline.trim(),
  highlights: draft.highlights.filter(isFilled).map((highlight) => highlight.trim()),
  description: draft.description.trim(),
  notice: draft.notice.trim(),
  places: draft.source === 'places' ? draft.places.map((place) => placeOnWire(place, place.note)) : [],
  line: draft.source === 'file' ? [] : decimate(draft.line),
  source_file: draft.source === 'file' ? draft.sourceFile : null,
  photos: draft.photos.map(({ key, thumbKey, width, height }) => ({ key, thumb_key: thumbKey, width, height })),
  author_name: squeeze(draft.authorName),
  agreed: draft.agreed,
})

/**
 * The note is a parameter of its own, so that it goes along only when a caller passes it:
 * `toPayload` does, `planLine` doesn't. It is trimmed before the cut, so spaces in front don't use
 * up its length.
 */
export const placeOnWire = ({ name, lng, lat }: RoutePlace, note = '') => ({
  name: cutText(name, PLACE_NAME_MAX),
  lng,
  lat,
  note: cutText(note.trim(), PLACE_NOTE_MAX),
})
