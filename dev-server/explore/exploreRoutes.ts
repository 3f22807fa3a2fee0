/*
 * Serves the public activities and routes, the signed-in user's trip and a made-up route plan, and
 * gathers the journey, tile and picture routes into one table. The handlers look things up in the
 * catalogue and leave the shape of most answers to the record functions. The plan needs no map: it
 * bends a straight way, measures it and divides by a fixed speed.
 */
import { metresBetween, type Point } from '../events/route'
import type { DevState } from '../state'
import { Refusal } from '../wire/answers'
import { open, openOrSignedIn, signedIn } from '../wire/routes'
import { ACTIVITIES, ROUTES } from './catalogue'
import { tripWithJourney } from './journeyRecord'
import { journeyRoutes } from './journeyRoutes'
import { tileRoutes } from './mapTiles'
import { explorePictureRoutes } from './pictureRoutes'
import { activityCard, activityDetail, routeDetail } from './records'

/**
 * Without a user there are no journeys, so the activity page can make the same call for guests.
 */
const journeysOf = ({ journeys }: DevState, userId?: string) => (userId ? journeys.of(userId) : [])

function routeBy(id = '') {
  const route = ROUTES.find((one) => one.id === id)
  if (!route) throw new Refusal(404, 'route not found')
  return route
}

/**
 * 12 metres a second is 43.2 km an hour, so 12 km by car take 1000 seconds.
 */
const METRES_PER_SECOND = { walk: 1.25, cycling: 4.2, drive: 12 }

/** Roads don't lead straight anywhere: a way with a few bends. */
function planned(from: Point, to: Point): Point[] {
  const side = 0.08
  // 41 points make 40 steps, so part runs from 0 to 1 and both ends are in the line.
  return Array.from({ length: 41 }, (_, step): Point => {
    const part = step / 40
    // The sine is 0 at both ends, so the line starts and ends where asked. Halfway, sway is 0.08 *
    // cos(4.5), about -0.017: from 40, 94 to 40, 95 the middle point lies near 39.983, 94.5.
    const sway = side * Math.sin(part * Math.PI) * Math.cos(part * 9)
    return [
      from[0] + (to[0] - from[0]) * part + (to[1] - from[1]) * sway,
      from[1] + (to[1] - from[1]) * part - (to[0] - from[0]) * sway,
    ]
  })
}

function coordinate(query: URLSearchParams, name: string, most: number): number {
  // Number(null) is 0, so a missing value is made NaN first, or it would pass as the equator.
  const value = Number(query.get(name) || Number.NaN)
  // Written as a negated <= because comparisons with NaN are false: a plain > would let NaN
  // through.
  if (!(Math.abs(value) <= most)) throw new Refusal(422, `${name}: expected a number from -${most} to ${most}`)
  return value
}

export const exploreRoutes = [
  open('GET /api/explore/v1/public/activities', { query: ['city'] }, ({ query, origin }) => ({
    activities: ACTIVITIES.filter(({ city }) => !query.get('city') || city === query.get('city')).map((activity) =>
      activityCard(activity, origin),
    ),
  })),

  openOrSignedIn('GET /api/explore/v1/public/activities/{activity}', {}, ({ state, params, user, origin }) => {
    const activity = ACTIVITIES.find(({ id }) => id === params.activity)
    if (!activity) throw new Refusal(404, 'activity not found')
    return activityDetail(state, activity, { origin, user, journeys: journeysOf(state, user?.id) })
  }),

  openOrSignedIn('GET /api/explore/v1/public/routes/{route}', {}, ({ params, origin }) =>
    routeDetail(routeBy(params.route), origin),
  ),

  signedIn('GET /api/explore/v1/me/routes/{route}/trip', { query: ['journey_id'] }, ({ state, params, user, origin }) =>
    tripWithJourney(routeBy(params.route), state.journeys, { origin, user }),
  ),

  signedIn(
    'GET /api/explore/v1/me/route-plan',
    { query: ['from_lat', 'from_lng', 'to_lat', 'to_lng', 'mode'] },
    ({ query }) => {
      const from: Point = [coordinate(query, 'from_lat', 90), coordinate(query, 'from_lng', 180)]
      const to: Point = [coordinate(query, 'to_lat', 90), coordinate(query, 'to_lng', 180)]
      const speed = METRES_PER_SECOND[query.get('mode') as keyof typeof METRES_PER_SECOND]
      if (!speed) throw new Refusal(422, 'mode: expected walk, cycling or drive')
      const line = planned(from, to)
      // The length of the bent line, not the straight distance; the limit below applies to it.
      const metres = line.reduce((sum, point, index) => sum + metresBetween(line[index - 1] ?? point, point), 0)
      if (metres > 1_500_000) throw new Refusal(422, '距离太远，规划不出路线。')
      // Points are latitude first in here; the geometry is turned round to longitude first, as in
      // GeoJSON.
      return {
        geometry: line.map(([lat, lng]) => [lng, lat]),
        distance_m: Math.round(metres),
        duration_s: Math.round(metres / speed),
        steps: [
          { move: 'start', road: '营地路', note: '' },
          { move: 'right', road: 'G215 国道', note: '' },
          { move: 'left', road: '', note: '沿土路到起点' },
        ],
      }
    },
  ),

  ...journeyRoutes,
  ...tileRoutes,
  ...explorePictureRoutes,
]
