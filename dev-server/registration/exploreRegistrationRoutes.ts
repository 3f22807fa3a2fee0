/*
 * Lets a signed-in user register for the demo activities, withdraw, look up an invite code and
 * list what is pending or joined. Activities come from the fixed catalogue, while registrations
 * and journeys live in the shared state. Registering and withdrawing both answer with the standing
 * worked out afresh, so the app needs no second call.
 */
import { ACTIVITIES, type DemoActivity, endOf, hasEnded, isoIn } from '../explore/catalogue'
import { progressOn } from '../explore/journeys'
import { pictureUrl } from '../explore/pictures'
import { routesOf } from '../explore/records'
import { Refusal } from '../wire/answers'
import { signedIn } from '../wire/routes'
import { nullable, record, text, whole } from '../wire/rules'
import { exploreRegistration } from './registrationRecords'

/**
 * A missing id becomes an empty one and ends in the same 404 as an unknown id, so callers always
 * get an activity.
 */
function activityBy(id = ''): DemoActivity {
  const activity = ACTIVITIES.find((one) => one.id === id)
  if (!activity) throw new Refusal(404, '活动不存在。')
  return activity
}

/**
 * The handler reads only the invite code; the other fields are just checked for their form, such
 * as a party of 1 to 50.
 */
const registrationBody = record({
  invite_code: nullable(text),
  real_name: text,
  phone: text,
  party_size: whole(1, 50),
  emergency_name: nullable(text),
  emergency_phone: nullable(text),
  vehicle_model: nullable(text),
  plate_no: nullable(text),
})

export const exploreRegistrationRoutes = [
  signedIn(
    'POST /api/explore/v1/me/activities/{activity}/registration',
    { body: registrationBody },
    ({ state, params, user, body }) => {
      const activity = activityBy(params.activity)
      const { state: standing } = exploreRegistration(state, activity, user)
      // Any other standing stops here. 'invite_required' has to pass, because the code that would
      // lift it comes with this very call.
      if (standing !== 'open' && standing !== 'invite_required') throw new Refusal(409, '现在不能报名。')
      // The result isn't used, so a bad code can stop the call only by throwing; the check must
      // therefore stay before the entry is added.
      if (activity.joinPolicy === 'invite_only') state.registrations.checkInvite(user, body.invite_code, activity.id)
      // The last argument is true only for activities that need approval.
      state.registrations.add(user.id, activity, activity.joinPolicy === 'approval')
      return exploreRegistration(state, activity, user)
    },
  ),

  signedIn('DELETE /api/explore/v1/me/activities/{activity}/registration', {}, ({ state, params, user }) => {
    const activity = activityBy(params.activity)
    state.registrations.cancel(user.id, activity.id)
    return exploreRegistration(state, activity, user)
  }),

  signedIn('GET /api/explore/v1/me/registrations', {}, ({ state, user, origin }) => ({
    registrations: state.registrations.pendingOf(user.id).flatMap(({ targetId, submittedAt }) => {
      const activity = ACTIVITIES.find(({ id }) => id === targetId)
      // Race events are registered in the same place but aren't in this catalogue, so their
      // entries are left out of the list.
      if (!activity) return []
      return [
        {
          activity_id: activity.id,
          name: activity.name,
          city: activity.city,
          cover_url: pictureUrl(origin, activity.cover, 1),
          start_time: isoIn(activity.days[0]),
          end_time: endOf(activity),
          submitted_at: new Date(submittedAt).toISOString(),
        },
      ]
    }),
  })),

  signedIn('POST /api/explore/v1/me/invites/lookup', { body: record({ code: text }) }, ({ state, user, body }) => {
    // The code is turned into an activity's id first; if it leads to none in the catalogue the
    // answer is 404.
    const activity = ACTIVITIES.find(({ id }) => id === state.registrations.opened(user, body.code))
    if (!activity) throw new Refusal(404, '没有找到这个邀请码。')
    return { activity_id: activity.id, name: activity.name }
  }),

  signedIn('GET /api/explore/v1/me/activities', {}, ({ state, user, origin }) => ({
    activities: ACTIVITIES.filter(({ members }) => members.includes(user.id)).map((activity) => {
      const routes = routesOf(activity)
      // These are the user's journeys on all routes, so they have to be matched with this
      // activity's routes by id.
      const own = state.journeys.of(user.id)
      // The first route with a journey that has no finish yet. If several are under way, the order
      // of the routes decides which one is named.
      const running = routes.find(({ id }) => own.some(({ routeId, finish }) => routeId === id && !finish))
      // With three routes of which two are finished, route_count is 3 and routes_finished 2.
      // Without a running route, both in_progress fields are null.
      return {
        activity_id: activity.id,
        name: activity.name,
        city: activity.city,
        cover_thumb_url: pictureUrl(origin, activity.cover, 1, 'small'),
        status: hasEnded(activity) ? 'finished' : 'published',
        start_time: isoIn(activity.days[0]),
        end_time: endOf(activity),
        results_published: false,
        route_count: routes.length,
        routes_finished: routes.filter(({ id }) => progressOn(id, own) === 'finished').length,
        in_progress_route_id: running?.id ?? null,
        in_progress_route_name: running?.name ?? null,
      }
    }),
  })),
]
