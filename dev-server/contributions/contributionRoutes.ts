/*
 * Serves the contributions of routes under the explore API: listing, submitting, changing and
 * withdrawing them, and the uploads, place search and planning that go before. Bodies pass through
 * the rules at the top, then the shared Contributions store applies its own limits, and the result
 * is shaped by one brief form for lists and a fuller one for single contributions. Lines travel as
 * longitude and latitude here, while the geometry helpers want latitude first.
 */
import { metresOf, type Point } from '../events/route'
import { jpegSize } from '../stories/jpegSize'
import { Answer } from '../wire/answers'
import { file, MB } from '../wire/forms'
import { type SignedInCall, signedIn } from '../wire/routes'
import { anyText, flag, list, nullable, number, oneOf, type Rule, record, refuse, text, whole } from '../wire/rules'
import { type Contribution, type LngLat, lngLat, MAX_OPEN, type SentRoute } from './contributions'
import { lineOfTrack } from './ownTracks'
import { planLine, searchPlaces } from './placeSearch'

const ME = '/api/explore/v1/me'
const ONE = `${ME}/route-submissions/{id}`

/**
 * Has the same keys as the transport rule below; a mode added to only one of them would be refused
 * or go without a label.
 */
const TRANSPORTS: Record<string, string> = {
  walk: '步行',
  cycling: '骑行',
  drive: '自驾',
  moto: '摩托',
  offroad: '越野车',
  mixed: '多种方式',
}
const transport = oneOf('walk', 'cycling', 'drive', 'moto', 'offroad', 'mixed')

const upTo =
  (most: number, rule = anyText): Rule<string> =>
  (value, name) => {
    // Spreading counts code points rather than UTF-16 units, so an emoji such as 😀 counts as 1
    // where length would say 2.
    const words = rule(value, name)
    return [...words].length <= most ? words : refuse(name, `at most ${most} characters`, value)
  }

const lng = number(-180, 180)
const lat = number(-90, 90)
const point: Rule<LngLat> = (value, name) =>
  Array.isArray(value) && value.length === 2
    ? [lng(value[0], `${name}[0]`), lat(value[1], `${name}[1]`)]
    : refuse(name, 'longitude and latitude', value)

const place = record({ name: upTo(40, text), lng, lat, note: upTo(60) })

const sentRoute: Rule<SentRoute> = record({
  intended_use: oneOf('explore', 'race'),
  source: oneOf('journey', 'places', 'file'),
  source_ref: nullable(text),
  name: upTo(20, text),
  transport_mode: transport,
  region: anyText,
  duration_minutes: nullable(whole(1)),
  difficulty: oneOf('easy', 'moderate', 'hard'),
  seasons: list(oneOf('spring', 'summer', 'autumn', 'winter'), 0, 4),
  tagline: upTo(30, text),
  highlights: list(upTo(30, text), 1, 5),
  description: upTo(1000),
  notice: upTo(1000),
  places: list(place, 0, 10),
  line: list(point, 0, 5000),
  source_file: nullable(record({ key: text, name: text, size: whole(1) })),
  photos: list(record({ key: text, thumb_key: text, width: nullable(whole(1)), height: nullable(whole(1)) }), 0, 9),
  author_name: upTo(16, text),
  agreed: flag,
})

const checkedRoute: Rule<SentRoute> = (value, name) => {
  const route = sentRoute(value, name)
  if (!route.agreed) refuse(`${name}.agreed`, 'true', false)
  // What is needed depends on the source: a file submission may have an empty line but needs its
  // source_file, while a journey or places need a line of at least 2 points.
  if (route.source === 'file' ? !route.source_file : route.line.length < 2) refuse(name, 'a line or a file', null)
  return route
}

/**
 * Turns the pairs round, since Point has latitude first.
 */
const lengthOf = (line: LngLat[]) => metresOf(line.map(([lng, lat]): Point => [lat, lng]))

const THUMB_POINTS = 60
const thumb = (line: LngLat[]) => {
  // Rounding up keeps the thumbnail small: 5000 points give a step of 84, so 60 points are kept,
  // and the last one is added to let the line reach its end. At most 61 points come out. An empty
  // line has step 0, but then the filter never runs.
  const step = Math.ceil(line.length / THUMB_POINTS)
  return line.filter((_, i) => i % step === 0 || i === line.length - 1)
}

/**
 * Null stays null, as for a contribution that hasn't been reviewed.
 */
const iso = (time: number | null) => time && new Date(time).toISOString()

const brief = ({ id, route, status, note, routeId, submittedAt, reviewedAt }: Contribution) => ({
  id,
  name: route.name,
  status,
  status_label: '',
  intended_use: route.intended_use,
  transport_label: TRANSPORTS[route.transport_mode],
  distance_m: lengthOf(route.line),
  region: route.region || null,
  thumb_line: thumb(route.line),
  review_note: note,
  reject_reason_label: status === 'rejected' ? '重复的路线' : null,
  route_id: routeId,
  route_published: routeId !== null,
  adopted_event_name: null,
  line_status: route.source === 'file' ? 'pending' : null,
  line_status_label: null,
  submitted_at: iso(submittedAt),
  reviewed_at: iso(reviewedAt),
  updated_at: iso(reviewedAt ?? submittedAt),
})

/**
 * The brief form is spread last, so its value wins where both have a key: an empty region becomes
 * null here as well.
 */
const whole1 = (one: Contribution) => ({ ...one.route, ...brief(one) })

/**
 * Passing the user's id makes somebody else's contribution a 404, just like an unknown one.
 */
const own = ({ state, user, params }: SignedInCall<unknown>) => state.contributions.get(params.id, user.id)

/**
 * Photos and files share this count, so the keys may run route-photo-1, route-file-2. It begins
 * again with the process.
 */
let filesTaken = 0
const newKey = (kind: string) => {
  filesTaken += 1
  return `${kind}-${filesTaken}`
}

export const contributionRoutes = [
  signedIn(`GET ${ME}/route-submissions`, {}, ({ state: { contributions }, user }) => ({
    items: contributions.list(user.id).map(brief),
    open_count: contributions.openOf(user.id),
    max_open: MAX_OPEN,
  })),

  signedIn(
    `POST ${ME}/route-submissions`,
    { body: checkedRoute },
    ({ state, user, body }) => new Answer(201, whole1(state.contributions.submit(user.id, body))),
  ),

  signedIn(`GET ${ONE}`, {}, (call) => whole1(own(call))),

  signedIn(`PUT ${ONE}`, { body: checkedRoute }, (call) => {
    const contribution = own(call)
    // Changes the object in place, so the answer below already shows the new route and status.
    call.state.contributions.change(contribution, call.body)
    return whole1(contribution)
  }),

  signedIn(`POST ${ONE}/withdraw`, {}, (call) => {
    call.state.contributions.withdraw(own(call))
    return {}
  }),

  signedIn(`POST ${ME}/route-submission-photos`, { form: record({ file: file(['image/jpeg'], 8 * MB) }) }, (call) => {
    const key = newKey('route-photo')
    const { width, height } = jpegSize(call.body.file.bytes)
    // A size of 0 becomes null, because the submission's rule takes null or at least 1. Only the
    // key and the size are answered; the picture itself isn't stored here.
    return new Answer(201, { key, thumb_key: `${key}-small`, width: width || null, height: height || null })
  }),

  signedIn(`POST ${ME}/route-submission-files`, { form: record({ file: file(null, 10 * MB) }) }, ({ body }) => {
    const { name, bytes } = body.file
    // The name comes percent-encoded: %E6%95%A6.gpx is answered as 敦.gpx.
    return new Answer(201, { key: newKey('route-file'), name: decodeURIComponent(name), size: bytes.length })
  }),

  signedIn(`GET ${ME}/route-submission-places`, { query: ['q', 'city'] }, ({ query }) =>
    searchPlaces(text(query.get('q') ?? undefined, 'q'), query.get('city')),
  ),

  signedIn(
    `POST ${ME}/route-submission-plan`,
    { body: record({ transport_mode: transport, points: list(place, 2, 10) }) },
    ({ body }) => planLine(body.transport_mode, body.points),
  ),

  signedIn('GET /api/v1/mobile/my-tracks/{id}/line', {}, ({ state, user, params }) => ({
    line: lineOfTrack(state, user, params.id ?? '').map(lngLat),
  })),
]
