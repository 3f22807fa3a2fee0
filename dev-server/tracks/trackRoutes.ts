/*
 * Takes in recorded tracks: a track is created for an event, filled with batches of points and
 * device events, and finished. The rules at the top check the shape of each body; the handlers
 * check what depends on the user, the track or several fields at once. After creation each route
 * first fetches the track through ownedBy with the user's id. New tracks and new points are
 * refused once the event is archived.
 */
import type { DevState } from '../state'
import { Refusal } from '../wire/answers'
import { signedIn } from '../wire/routes'
import {
  flag,
  list,
  matching,
  nullable,
  number,
  oneOf,
  optional,
  type Rule,
  record,
  text,
  time,
  whole,
} from '../wire/rules'

const trackId = matching(/^track-\d{8}T\d{6}Z-[0-9a-z]{6}$/, 'a track id like track-20260314T081502Z-k3x9q2')

const source = oneOf('system_location', 'system_gnss', 'nmea_direct', 'gps_connector_log')

const point = record({
  sequence_no: whole(1),
  device_time: time,
  lat: number(-90, 90),
  lng: number(-180, 180),
  provider: text,
  source,
  speed: optional(number(0, 400)),
  bearing: optional(number(0, 360)),
  accuracy: optional(number(0)),
})

/**
 * The event and the user may be null; when given, the route compares them with the track and the
 * signed-in user.
 */
const batch = record({
  device_id: text,
  event_id: nullable(text),
  user_id: nullable(text),
  client_sent_at: time,
  points: list(point, 1, 200),
})

const creation = record({
  device_id: text,
  track_id: trackId,
  source_mode: oneOf('gps_connector_mock', 'nmea_direct'),
  title: nullable(text),
  continues_track_id: optional(trackId),
  stage_id: optional(text),
  roadbook_version_id: optional(text),
})

const nothing = record({})

/**
 * What each kind of device event has to tell. The keys also serve as the list of event types that
 * are accepted, so a new kind needs only an entry here.
 */
const deviceEventDetails: Record<string, Rule<Record<string, unknown>>> = {
  gps_lost: record({ first_fix: flag }),
  gps_stuck: record({ attempts: whole(0) }),
  gps_restart: record({ attempt: whole(1) }),
  gps_recovered: record({ lost_ms: nullable(whole(0)) }),
  source_switch: record({ from: source, to: source }),
  app_background: record({ battery: nullable(whole(0, 100)) }),
  app_foreground: record({ battery: nullable(whole(0, 100)) }),
  cold_start_resume: record({ gap_ms: nullable(whole(0)) }),
  manual_restart: nothing,
}

const deviceEvents = record({
  device_id: text,
  events: list(
    record({
      client_event_id: matching(/^[0-9a-z]+-[0-9a-z]+$/, 'two numbers in base 36, joined by a hyphen'),
      event_type: oneOf(...Object.keys(deviceEventDetails)),
      occurred_at_ms: time,
      // Passed through unchecked at this point, because the right rule depends on event_type
      // beside it. The route applies it afterwards.
      detail: (value) => value,
    }),
    1,
    100,
  ),
})

/**
 * An event that is not found has no status and so passes.
 */
function refuseArchived(state: DevState, eventId: string): void {
  if (state.events.get(eventId)?.status === 'archived') throw new Refusal(409, '活动已归档，服务器不再接收数据。')
}

export const trackRoutes = [
  signedIn('POST /api/v1/mobile/events/{event}/tracks', { body: creation }, ({ state, user, params, body }) => {
    // Compares whether each one is missing, so both or neither pass and one alone is refused.
    if ((body.stage_id === undefined) !== (body.roadbook_version_id === undefined)) {
      throw new Refusal(422, 'body: stage_id and roadbook_version_id come together or not at all')
    }
    const eventId = matching(/^event-./, 'the id of an event')(params.event, 'path')
    refuseArchived(state, eventId)
    const track = state.tracks.create({
      id: body.track_id,
      userId: user.id,
      eventId,
      deviceId: body.device_id,
      sourceMode: body.source_mode,
      title: body.title,
      stageId: body.stage_id ?? null,
      roadbookVersionId: body.roadbook_version_id ?? null,
      continuesTrackId: body.continues_track_id ?? null,
    })
    return {
      track_id: track.id,
      title: track.title,
      stage_id: track.stageId,
      roadbook_version_id: track.roadbookVersionId,
    }
  }),

  signedIn('POST /api/v1/tracks/{track}/points', { body: batch }, ({ state, user, params, body }) => {
    const track = state.tracks.ownedBy(user.id, params.track ?? '')
    refuseArchived(state, track.eventId)
    if (body.user_id !== null && body.user_id !== user.id) {
      throw new Refusal(422, `body.user_id: the token belongs to ${user.id}, got ${body.user_id}`)
    }
    if (body.event_id !== null && body.event_id !== track.eventId) {
      throw new Refusal(409, `track already bound to a different event than ${body.event_id}`)
    }
    // Within a batch the numbers must rise strictly, though gaps are fine: 4, 7 passes and 7, 7
    // does not. This runs before anything is stored, so a refused batch leaves no points behind.
    body.points.forEach((one, index) => {
      const before = body.points[index - 1]
      if (before && one.sequence_no <= before.sequence_no) {
        throw new Refusal(422, `body.points[${index}].sequence_no: ${one.sequence_no} follows ${before.sequence_no}`)
      }
    })
    // Points that were known already are reported as duplicates and not refused, so a batch can be
    // sent again after a lost answer. The two flags below appear in the answer only when they are
    // set.
    const { stored, known } = state.tracks.store(track, body.points)
    return {
      accepted: stored,
      duplicates: known,
      ...(track.handedOver && { handed_over: true }),
      ...(track.endedByOrganizer && { ended_by_organizer: true }),
    }
  }),

  signedIn(
    'POST /api/v1/mobile/tracks/{track}/finish',
    { body: record({ early: flag, reason: nullable(text) }), bodyOptional: true },
    ({ state, user, params, body }) => {
      const track = state.tracks.ownedBy(user.id, params.track ?? '')
      track.finished = true
      // Finishing again is allowed and keeps the note that came first.
      track.finishNote ??= body
      return { track_id: track.id, title: track.title }
    },
  ),

  signedIn(
    'POST /api/v1/mobile/tracks/{track}/device-events',
    { body: deviceEvents },
    ({ state, user, params, body }) => {
      const track = state.tracks.ownedBy(user.id, params.track ?? '')
      // Taken before the new events are added, so that those from an earlier request are
      // recognised by their id and left out.
      const known = new Set(track.deviceEvents.map((event) => event.client_event_id))
      // Every detail is checked before the push, and the index goes into the path so that a
      // refusal names the event at fault.
      const events = body.events.map((event, index) => ({
        ...event,
        detail: deviceEventDetails[event.event_type]?.(event.detail, `body.events[${index}].detail`) ?? {},
      }))
      track.deviceEvents.push(...events.filter((event) => !known.has(event.client_event_id)))
      // Counts the events already known as well, so a repeated request gets the same answer as the
      // first.
      return { accepted: events.length }
    },
  ),
]
