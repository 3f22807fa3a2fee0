/*
 * Takes the photos that a phone uploads to one of the user's tracks, and lists, shows, stars and
 * deletes them. An upload is compared with the deleted and the known photos before it is added, so
 * the phone can send the same one again without making a second. The routes for a single photo get
 * it through `own`, which refuses those of other users.
 */
import { Answer, picture, Refusal } from '../wire/answers'
import { decimal, file, MB } from '../wire/forms'
import { type SignedInCall, signedIn } from '../wire/routes'
import { flag, matching, oneOf, optional, record, text } from '../wire/rules'
import type { StoredPhoto } from './photos'

/**
 * Milliseconds and the Z are required, so a time with an offset like +08:00 doesn't match.
 */
const isoTime = matching(/^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d\.\d{3}Z$/, 'a time like 2026-03-14T08:15:02.000Z')

/**
 * The star comes as the word 'true' or 'false' in this form, while the PATCH route takes a real
 * boolean.
 */
const form = record({
  file: file(['image/jpeg'], 8 * MB),
  client_photo_id: matching(/^p[0-9a-z]{8,}$/, 'the id that the phone gave the photo'),
  captured_at: isoTime,
  starred: oneOf('true', 'false'),
  consent_version: text,
  // Nothing is kept without the user's yes.
  consented_at: isoTime,
  lat: optional(decimal(-90, 90)),
  lng: optional(decimal(-180, 180)),
  accuracy_m: optional(decimal(0)),
  speed_mps: optional(decimal(0, 120)),
  heading_deg: optional(decimal(0, 360)),
  roadbook_seq_no: optional(decimal(1)),
  odometer_m: optional(decimal(0)),
})

/**
 * Leaves out the position, the consent and the owner, which stay on the server.
 */
const shown = (photo: StoredPhoto) => ({
  id: photo.id,
  client_photo_id: photo.clientPhotoId,
  event_id: photo.eventId,
  stage_id: photo.stageId,
  captured_at: photo.capturedAt,
  roadbook_seq_no: photo.roadbookSeqNo,
  starred: photo.starred,
  thumb_url: `/api/v1/mobile/journey-photos/${photo.id}/thumb`,
  requires_auth: true,
})

function own({ state, user, params }: SignedInCall<unknown>): StoredPhoto {
  const photo = state.photos.get(params.photo ?? '')
  // A missing photo gives undefined, which differs from the user's id, so one check covers both
  // cases with the same answer.
  if (photo?.userId !== user.id) throw new Refusal(404, '没有这张照片。')
  return photo
}

export const photoRoutes = [
  signedIn('POST /api/v1/mobile/tracks/{track}/photos', { form }, ({ state, user, params, body }) => {
    // The event and the stage are taken from this track, not from what the phone sends.
    const track = state.tracks.ownedBy(user.id, params.track ?? '')
    const clientPhotoId = body.client_photo_id
    // Must come before the photo is added: `find` sees only photos that are still kept, so a
    // deleted one would look new and be stored again.
    if (state.photos.isDeleted(user.id, clientPhotoId)) throw new Refusal(410, '这张照片已从云端删除。')
    const known = state.photos.find(user.id, clientPhotoId)
    // The stored photo is returned unchanged, even when this upload has another star or time. Only
    // a new photo gets the 201.
    if (known) return shown(known)
    const photo = state.photos.add({
      userId: user.id,
      trackId: track.id,
      eventId: track.eventId,
      stageId: track.stageId,
      clientPhotoId,
      capturedAt: body.captured_at,
      starred: body.starred === 'true',
      consentVersion: body.consent_version,
      consentedAt: body.consented_at,
      lat: body.lat ?? null,
      lng: body.lng ?? null,
      roadbookSeqNo: body.roadbook_seq_no ?? null,
      file: body.file,
    })
    return new Answer(201, shown(photo))
  }),

  signedIn('GET /api/v1/mobile/journey-photos', { query: ['event_id', 'stage_id'] }, ({ state, user, query }) => {
    // `get` gives null for a missing parameter, so it is turned into undefined before the rule
    // sees it.
    const eventId = text(query.get('event_id') ?? undefined, 'event_id')
    // Left out, it lets through every photo of the event; given, it also leaves out photos without
    // a stage.
    const stageId = query.get('stage_id')
    const photos = state.photos
      .list(user.id)
      .filter((photo) => photo.eventId === eventId && (stageId === null || photo.stageId === stageId))
    return { photos: photos.map(shown) }
  }),

  signedIn('GET /api/v1/mobile/journey-photos/{photo}/thumb', {}, (call) => {
    // These are the uploaded bytes themselves, not a smaller picture.
    const { file } = own(call)
    return picture(file.bytes, file.type)
  }),

  signedIn('PATCH /api/v1/mobile/journey-photos/{photo}', { body: record({ starred: flag }) }, (call) => {
    const photo = own(call)
    // Changes the stored photo itself, so no separate save is needed.
    photo.starred = call.body.starred
    return shown(photo)
  }),

  signedIn('DELETE /api/v1/mobile/journey-photos/{photo}', {}, (call) => {
    // Also remembers the phone's id for the photo, so a later upload of it gets the 410.
    call.state.photos.delete(own(call))
    return {}
  }),
]
