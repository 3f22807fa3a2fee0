import type { IncomingMessage, ServerResponse } from 'node:http'
import { reviewRoutes, waitingReviews } from './contributions/reviewRoutes'
import { STAGE_ROUTE } from './events/stageRoute'
import { routeOfJourney } from './explore/journeys'
import { operatorRoutes } from './explore/operatorRoutes'
import { tellResults, tellStart } from './messaging/eventNotices'
import type { Mood, Moods } from './moods'
import { decisionRoutes, waitingRegistrations } from './registration/decisionRoutes'
import type { DevState } from './state'
import { supportControls } from './support/controls'
import { Refusal } from './wire/answers'
import { dispatch, readBody, send } from './wire/dispatch'
import { open, type Route } from './wire/routes'
import { flag, list, nullable, oneOf, optional, type Rule, record, text, whole } from './wire/rules'

// For the desk and for journeys through the built app, over HTTP. Unit tests use `server.state` and `server.moods`.
//
//   GET    /dev/desk           accounts, codes that were sent and not used, the last drive, moods, the last requests
//   GET    /dev/stage          the demo stage's route, a list of [latitude, longitude]
//   PUT    /dev/moods          a list that takes the place of the current one; [] calms the server:
//                              [{ "kind": "slow", "ms": 800 },
//                               { "kind": "refuse", "status": 503, "path": "/points", "times": 2 },
//                               { "kind": "lose-answer", "path": "/points", "times": 1 }, { "kind": "unreachable" },
//                               { "kind": "login-page", "redirect": true }]
//   PUT    /dev/tokens         { "access": 60, "refresh": 600 }: lifetimes in s of tokens given from now on
//   DELETE /dev/tokens         ends all tokens; with ?keep_refresh=1 the access tokens alone
//   GET    /dev/tracks         every track: its points in order, how often each number came, its device events
//   GET    /dev/tracks/{id}
//   GET    /dev/tracks/{id}/passes   the waypoints that were validated on it, in the order in which they came
//   POST   /dev/tracks/end     ends the latest open track; with ?by=organizer, or ?by=other-phone, which goes on with it
//   PUT    /dev/start          { "stage": "stage-yadan-1", "in_s": 90 }: the organiser moves the planned start
//   PUT    /dev/registrations  { "user": "user-suhe", "target": "event-qilian", "approved": true }: the organiser decides
//   PUT    /dev/entry          { "by_approval": true }: into the demo event come only those whom the organiser lets in
//   PUT    /dev/activities     { "activity": "activity-yadan", "ends_in_s": -60 }: the operator ends or extends it
//   PUT    /dev/checkins       { "user": "user-linyuan", "place": "route-yadan-sunset-2", "status": "valid" }: decides on
//                              a check-in of the latest trip; or "invalid", "pending", with a "note"
//   PUT    /dev/ranks          { "user": "user-linyuan", "final": true }: the rank of the latest trip is no preliminary one
//   PUT    /dev/reviews        { "kind": "route", "id": "contribution-2", "decision": "needs_info" }: or "adopted",
//                              "rejected"; of a "story" for the website too
//   PUT    /dev/stories        { "failure": "…" }: the next story isn't written, for this reason
//   POST   /dev/stories/edit   the user's other phone changes the latest story
//   PUT    /dev/results        { "stage": "stage-yadan-1", "release": "preliminary" }: or "final", "locked", "waiting";
//                              with null for the stage the total of the event
//   POST   /dev/penalties      { "stage": "stage-yadan-1", "user": "user-suhe", "seconds": 60, "reason": "…" }: by hand
//   PUT    /dev/feedback       { "reply": "…", "status": "done" }: the operator answers what was written last
//   PUT    /dev/update         { "update": "remind" }: a new version of the app is out; or "force", "none"
//   POST   /dev/notices        { "title": "…", "body": "…" }: the organiser tells everybody
//   POST   /dev/chat           { "text": "…", "times": 1 }: another driver speaks in the demo event's group
//   POST   /dev/chat/take-over every user opens the chat on another phone
//   POST   /dev/reset          begins again with the demo content and a calm server

const mood: Rule<Mood> = record({
  kind: oneOf('slow', 'refuse', 'lose-answer', 'unreachable', 'login-page'),
  path: optional(text),
  method: optional(text),
  times: optional(whole(1)),
  ms: optional(whole(0)),
  status: optional(whole(400, 599)),
  detail: optional(text),
  redirect: optional(flag),
})

const publication = record({
  stage: nullable(text),
  release: oneOf('waiting', 'locked', 'preliminary', 'final'),
})

const penalty = record({ stage: text, user: text, seconds: whole(), reason: text })

const REQUESTS_SHOWN = 6

/** The last drive of a stage: under way, here, or with its result out. */
function lastRun({ tracks, results }: DevState) {
  const track = tracks.list().findLast(({ stageId, handedOver }) => stageId !== null && !handedOver)
  const result = results.list().find(({ id }) => id === track?.stageId)
  if (!track || !result) return null
  const isOut = result.release === 'preliminary' || result.release === 'final'
  return { stage: result.id, state: !track.finished ? 'open' : isOut ? 'published' : 'arrived' }
}

/** Where a trip along the desk's route still waits for a check-in. */
function openCheckins({ journeys }: DevState) {
  const trip = journeys.list().findLast(({ finish }) => finish === null)
  const route = trip && routeOfJourney(trip)
  if (!trip || route?.line !== STAGE_ROUTE) return []
  const checked = new Set([...trip.checkins.values()].map(({ point_key }) => point_key))
  return route.places
    .filter(({ key, checkin }) => checkin && !checked.has(key))
    .map(({ name, alongM }) => ({ name, metres: alongM }))
}

const routes = (moods: Moods): Route[] => [
  open('GET /dev/desk', {}, ({ state }) => ({
    server: state.id,
    run: lastRun(state),
    stops: lastRun(state)?.state === 'open' ? [] : openCheckins(state),
    results: state.results.list(),
    accounts: state.accounts.list().map((one) => ({ name: one.displayName, phone: one.phone, password: one.password })),
    codes: [...state.accounts.codes.all(), ...state.deletions.codes.all()].sort((a, b) => b.sentAt - a.sentAt),
    moods: moods.list(),
    registrations: waitingRegistrations(state),
    by_approval: state.events.isLetInByHand,
    crews: state.results.crews(),
    reviews: waitingReviews(state),
    requests: state.requests.slice(-REQUESTS_SHOWN).map(({ method, path, status }) => ({ method, path, status })),
  })),
  open('GET /dev/stage', {}, () => STAGE_ROUTE),
  open('PUT /dev/moods', { body: list(mood) }, ({ body }) => {
    moods.calm()
    for (const one of body) moods.add(one)
    return moods.list()
  }),
  open('PUT /dev/tokens', { body: record({ access: whole(1), refresh: whole(1) }) }, ({ state, body }) => {
    state.accounts.lifetimes = body
    return body
  }),
  open('DELETE /dev/tokens', { query: ['keep_refresh'] }, ({ state, query }) => {
    state.accounts.revokeTokens({ keepRefresh: query.get('keep_refresh') === '1' })
    return {}
  }),
  open('GET /dev/tracks', {}, ({ state }) => state.tracks.list()),
  open('GET /dev/tracks/{id}', {}, ({ state, params }) => {
    const track = state.tracks.get(params.id ?? '')
    if (!track) throw new Refusal(404, 'track not found')
    return track
  }),
  open('GET /dev/tracks/{id}/passes', {}, ({ state, params }) => state.nodePasses.of(params.id ?? '')),
  open('POST /dev/tracks/end', { query: ['by'] }, ({ state, query }) => {
    const track = state.tracks.list().findLast((one) => !one.finished && !one.handedOver)
    if (!track) throw new Refusal(404, 'no track is open')
    if (query.get('by') === 'other-phone') return state.tracks.continueElsewhere(track, Date.now())
    track.endedByOrganizer = true
    return track
  }),
  open('PUT /dev/start', { body: record({ stage: text, in_s: whole() }) }, ({ state, body }) => {
    state.events.moveStart(body.stage, Date.now() + body.in_s * 1000)
    tellStart(state, body.stage)
    return {}
  }),
  ...decisionRoutes,
  ...operatorRoutes,
  ...supportControls,
  ...reviewRoutes,
  open('PUT /dev/results', { body: publication }, ({ state, body }) => {
    state.results.release(body.stage, body.release)
    tellResults(state, body.stage, body.release)
    return state.results.list()
  }),
  open('POST /dev/penalties', { body: penalty }, ({ state, body: { stage, user, seconds, reason } }) => {
    state.results.penalise(stage, user, { label: '组织方判罚', ms: seconds * 1000, reason })
    return {}
  }),
  open('POST /dev/notices', { body: record({ title: text, body: optional(text) }) }, ({ state, body }) => {
    state.notices.broadcast(body.title, body.body)
    return {}
  }),
  open('POST /dev/chat', { body: record({ text, times: optional(whole(1, 5000)) }) }, ({ state, body }) => {
    const said = { groupId: '@TGS#event-yadan', text: body.text }
    for (let i = 0; i < (body.times ?? 1); i += 1) state.chat.say({ ...said, from: `event-yadan-driver-${i % 20}` })
    return {}
  }),
  open('POST /dev/chat/take-over', {}, ({ state }) => {
    for (const { id } of state.accounts.list()) state.chat.takeOver(id)
    return {}
  }),
  open('POST /dev/reset', {}, ({ state }) => {
    state.reset()
    moods.calm()
    return {}
  }),
]

export function devApi(state: DevState, moods: Moods) {
  const own = routes(moods)
  return async (request: IncomingMessage, response: ServerResponse, url: URL): Promise<void> => {
    send(response, await dispatch(own, state, { request, url, bytes: await readBody(request) }))
  }
}
