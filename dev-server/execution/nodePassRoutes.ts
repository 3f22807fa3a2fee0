/*
 * Takes in the waypoints that a phone has validated on a track and gives them back. A batch passes
 * the shape rules first, then the checks that need the track: it must belong to the user and agree
 * on the roadbook version. What remains goes to the store in state, whose answers are counted by
 * status, so one upload can be partly accepted.
 */
import { Refusal } from '../wire/answers'
import { signedIn } from '../wire/routes'
import { list, matching, nullable, number, oneOf, record, text, time, whole } from '../wire/rules'

const passes = record({
  roadbook_version_id: text,
  passes: list(
    record({
      roadbook_item_id: whole(1),
      seq_no: whole(1),
      waypoint_type: nullable(matching(/^[A-Z][A-Z0-9_]*$/, "a waypoint's code in upper case")),
      pass_device_time: time,
      lat: number(-90, 90),
      lng: number(-180, 180),
      accuracy_m: nullable(number(0)),
      distance_m: nullable(number(0)),
      match_source: oneOf('mobile_waypoint_v1'),
      client_created_at: matching(/^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d\.\d{3}Z$/, 'a UTC time with milliseconds'),
    }),
    1,
    500,
  ),
})

export const nodePassRoutes = [
  signedIn('POST /api/v1/mobile/tracks/{track}/roadbook-node-passes', { body: passes }, (call) => {
    const { state, user, params, body } = call
    const track = state.tracks.ownedBy(user.id, params.track ?? '')
    if (track.roadbookVersionId && track.roadbookVersionId !== body.roadbook_version_id) {
      throw new Refusal(409, `the track is driven by ${track.roadbookVersionId}, not ${body.roadbook_version_id}`)
    }
    const ids = body.passes.map((pass) => pass.roadbook_item_id)
    // One repeated id refuses the whole batch before anything is stored: ids 4, 7, 4 make a set of
    // 2 against 3.
    if (new Set(ids).size < ids.length) throw new Refusal(422, 'body.passes: a waypoint stands there twice')
    const roadbook = state.events.roadbooks.get(track.eventId, track.stageId)
    // When the server holds another version than the one sent, store gets no roadbook and takes
    // the passes without checking their items.
    const current = roadbook?.versionId === body.roadbook_version_id ? roadbook : undefined
    const results = state.nodePasses.store(track.id, body.passes, current)
    const count = (status: string) => results.filter((result) => result.status === status).length
    return { accepted: count('accepted'), duplicate: count('duplicate'), rejected: count('rejected'), results }
  }),

  signedIn('GET /api/v1/mobile/tracks/{track}/roadbook-node-passes', {}, ({ state, user, params }) => {
    const track = state.tracks.ownedBy(user.id, params.track ?? '')
    return { roadbook_version_id: track.roadbookVersionId, passes: state.nodePasses.of(track.id) }
  }),
]
