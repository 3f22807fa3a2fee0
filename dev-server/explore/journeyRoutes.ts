/*
 * Takes a journey from its start through points, check-ins, tasks, photos and pauses to its
 * finish. Each request has rules for its body; the handler then finds the user's journey, tests it
 * against the upload scope where that matters, and writes to it. Ids chosen by the phone serve as
 * keys, so a repeated upload replaces itself instead of adding up. Times come from the phone as
 * well, which lets a journey made without network be sent later.
 */
import { Answer, Refusal } from '../wire/answers'
import { decimal, file, MB } from '../wire/forms'
import { type SignedInCall, signedIn } from '../wire/routes'
import {
  anyText,
  flag,
  list,
  matching,
  nullable,
  number,
  oneOf,
  optional,
  record,
  text,
  time,
  whole,
} from '../wire/rules'
import { hasEnded } from './catalogue'
import { journeyCard } from './journeyCard'
import { journeyRecord } from './journeyRecord'
import { type Journey, placeOf, routeOfJourney } from './journeys'
import { activityOf } from './records'

const moment = matching(/^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d(\.\d+)?Z$/, 'a time as ISO text')
const latitude = number(-90, 90)
const longitude = number(-180, 180)
const scope = oneOf('full', 'checkins', 'none')
/**
 * From most to least shared: the start of a journey compares these positions.
 */
const SCOPES = ['full', 'checkins', 'none']

const JOURNEY = '/api/explore/v1/me/journeys/{journey}'

const journeyOf = ({ state, user, params }: SignedInCall): Journey => state.journeys.get(user.id, params.journey)

/** Only a journey that is under way takes more; what comes late belongs to it all the same. */
const change = (call: SignedInCall, apply: (journey: Journey) => void) => {
  const journey = journeyOf(call)
  // A Refusal thrown in apply ends the call here, so apply must make its checks before it writes.
  apply(journey)
  return journeyRecord(journey)
}

const keeps = ({ uploadScope }: Journey, what: string) => {
  // With the scope checkins, photos and tasks are still taken; points ask for full in their own
  // handler.
  if (uploadScope === 'none') throw new Refusal(409, `这段旅程不上传${what}。`)
}

export const journeyRoutes = [
  signedIn('GET /api/explore/v1/me/journeys', { query: ['route_id'] }, ({ state, user, query }) => ({
    journeys: state.journeys
      .of(user.id)
      .filter(({ routeId }) => !query.get('route_id') || routeId === query.get('route_id'))
      .map(journeyRecord)
      .reverse(),
  })),

  signedIn(
    'POST /api/explore/v1/me/journeys',
    {
      body: record({
        client_journey_id: text,
        route_id: text,
        upload_scope: scope,
        started_at: moment,
        device_id: optional(text),
        app_version: optional(text),
        roadbook_version_id: optional(text),
        snapshot_token: optional(text),
      }),
    },
    ({ state, user, body }) => {
      const activity = activityOf(routeOfJourney({ routeId: body.route_id }))
      // Membership, end and scope are checked before start, so a refused request leaves no journey
      // behind.
      if (!activity.members.includes(user.id)) throw new Refusal(403, '报名通过后才能出发。')
      // Who set off in time, without network, takes part all the same.
      if (hasEnded(activity, Date.parse(body.started_at))) throw new Refusal(409, '活动已经结束。')
      // A higher index shares less. With checkins (1) as the minimum, none (2) is refused and full
      // (0) passes.
      if (SCOPES.indexOf(body.upload_scope) > SCOPES.indexOf(activity.minUploadScope)) {
        throw new Refusal(422, `upload_scope: this activity wants at least ${activity.minUploadScope}`)
      }
      return journeyRecord(
        state.journeys.start(user.id, {
          clientId: body.client_journey_id,
          routeId: body.route_id,
          uploadScope: body.upload_scope,
          startedAt: body.started_at,
        }),
      )
    },
  ),

  signedIn(`GET ${JOURNEY}`, {}, (call) => journeyRecord(journeyOf(call))),

  signedIn(`GET ${JOURNEY}/share-card`, {}, (call) => {
    const journey = journeyOf(call)
    if (!journey.finish) throw new Refusal(409, '旅程还没有结束。')
    return new Answer(200, journeyCard(journey, call.user), {
      'content-type': 'image/png',
      'cache-control': 'no-store',
    })
  }),

  signedIn(
    `POST ${JOURNEY}/points`,
    {
      body: record({
        client_track_id: text,
        points: list(
          record({
            sequence_no: whole(1),
            device_time: time,
            lat: latitude,
            lng: longitude,
            accuracy_m: nullable(number(0)),
            speed_mps: nullable(number(0)),
            is_mock: flag,
          }),
          1,
          500,
        ),
      }),
    },
    (call) => {
      const journey = journeyOf(call)
      if (journey.uploadScope !== 'full') throw new Refusal(409, '这段旅程不上传轨迹。')
      const { client_track_id, points } = call.body
      // The track id is part of the key because another track can number its points from 1 again.
      // Track a, number 7 becomes a/7, and sending it twice keeps one point.
      for (const point of points) journey.points.set(`${client_track_id}/${point.sequence_no}`, point)
      return {}
    },
  ),

  signedIn(
    `POST ${JOURNEY}/checkins`,
    {
      body: record({
        client_checkin_id: text,
        point_key: text,
        checkin_at: moment,
        lat: nullable(latitude),
        lng: nullable(longitude),
        accuracy_m: nullable(number(0)),
        source: oneOf('auto', 'manual'),
        is_mock: flag,
        media_client_ids: list(text),
      }),
    },
    (call) =>
      change(call, (journey) => {
        keeps(journey, '打卡')
        // The result is dropped; the key is looked up before it is stored, since verdict looks up
        // the places of stored check-ins again.
        placeOf(journey, call.body.point_key)
        journey.checkins.set(call.body.client_checkin_id, call.body)
      }),
  ),

  signedIn(
    `POST ${JOURNEY}/task-results`,
    {
      body: record({
        client_result_id: text,
        point_key: text,
        answer_text: nullable(anyText),
        media_client_ids: list(text),
        completed_at: moment,
      }),
    },
    (call) =>
      change(call, (journey) => {
        keeps(journey, '任务')
        if (!placeOf(journey, call.body.point_key).task) throw new Refusal(422, 'point_key: this point has no task')
        journey.tasks.set(call.body.client_result_id, call.body)
      }),
  ),

  signedIn(
    `POST ${JOURNEY}/media`,
    {
      form: record({
        client_media_id: text,
        kind: oneOf('free', 'checkin', 'task'),
        point_key: optional(text),
        captured_at: moment,
        lat: optional(decimal(-90, 90)),
        lng: optional(decimal(-180, 180)),
        file: file(['image/jpeg'], 10 * MB),
      }),
    },
    (call) => {
      const journey = journeyOf(call)
      keeps(journey, '照片')
      const { client_media_id, kind, point_key, file: sent } = call.body
      // Of the photo itself just the size is kept; the record counts the entries.
      journey.media.set(client_media_id, { kind, pointKey: point_key ?? null, bytes: sent.bytes.length })
      return {}
    },
  ),

  signedIn(`POST ${JOURNEY}/pause`, { body: record({ at: moment }) }, (call) =>
    change(call, (journey) => {
      // A repeated pause keeps the first time, so the pause is not shortened.
      journey.pausedAt ??= call.body.at
    }),
  ),

  signedIn(`POST ${JOURNEY}/resume`, { body: record({ at: moment }) }, (call) =>
    change(call, (journey) => {
      // Judged by the time the phone gives, not by the arrival of the request.
      const isLate = hasEnded(activityOf(routeOfJourney(journey)), Date.parse(call.body.at))
      if (isLate) throw new Refusal(409, '活动已经结束。')
      // Paused at 10:00 and resumed at 10:20 adds 1,200,000 ms. Without an open pause nothing is
      // added, and a time before the pause counts as 0 instead of lengthening the journey.
      if (journey.pausedAt) journey.pausedMs += Math.max(0, Date.parse(call.body.at) - Date.parse(journey.pausedAt))
      // Cleared so that ??= can set the next pause and a finish does not add this one again.
      journey.pausedAt = null
    }),
  ),

  signedIn(
    `POST ${JOURNEY}/finish`,
    {
      body: record({
        ended_at: moment,
        early: flag,
        reason: nullable(anyText),
        distance_m: optional(whole(0)),
      }),
    },
    (call) =>
      change(call, (journey) => {
        const { ended_at } = call.body
        // A journey finished while paused closes its pause at the end time; otherwise the rest
        // would count as travel time.
        if (journey.pausedAt) journey.pausedMs += Math.max(0, Date.parse(ended_at) - Date.parse(journey.pausedAt))
        journey.pausedAt = null
        // The first finish stands: a repeated one does not change its time, reason or distance.
        journey.finish ??= call.body
      }),
  ),

  signedIn(`POST ${JOURNEY}/upload-scope`, { body: record({ upload_scope: scope }) }, (call) =>
    change(call, (journey) => {
      // Shows in the answer at once: after a change to none, a finished journey has no score any
      // more.
      journey.uploadScope = call.body.upload_scope
    }),
  ),
]
