/*
 * Lets a developer play the operator against the running state: move an activity's end, settle a
 * check-in by hand, or mark a ranking as final. The two routes for a user act on the trip that
 * latestTrip finds, so a wrong user gets a 404 before anything is changed.
 */
import type { DevState } from '../state'
import { Refusal } from '../wire/answers'
import { open } from '../wire/routes'
import { flag, nullable, oneOf, optional, record, text, whole } from '../wire/rules'
import { moveEnd } from './catalogue'
import { placeOf } from './journeys'

const latestTrip = ({ journeys }: DevState, userId: string) => {
  // Journeys are kept in the order they were started, so the last one is the newest, whether it is
  // finished or still running.
  const trip = journeys.of(userId).at(-1)
  if (!trip) throw new Refusal(404, 'no such trip')
  return trip
}

const decision = record({
  user: text,
  place: text,
  status: oneOf('valid', 'invalid', 'pending'),
  note: optional(nullable(text)),
})

/** What the operator of an activity decides while somebody is on the way, or long after. */
export const operatorRoutes = [
  open('PUT /dev/activities', { body: record({ activity: text, ends_in_s: whole() }) }, ({ body }) => {
    if (!moveEnd(body.activity, Date.now() + body.ends_in_s * 1000)) throw new Refusal(404, 'no such activity')
    return {}
  }),
  open('PUT /dev/checkins', { body: decision }, ({ state, body: { user, place, status, note = null } }) => {
    const trip = latestTrip(state, user)
    trip.decisions.set(placeOf(trip, place).key, { status, verdict_note: note })
    return {}
  }),
  open('PUT /dev/ranks', { body: record({ user: text, final: flag }) }, ({ state, body }) => {
    latestTrip(state, body.user).isRankFinal = body.final
    return {}
  }),
]
