/*
 * Lets the desk act as organiser: it switches whether entries need approval, lists those that wait
 * and decides on them. A crew waits as one: only pending entries without a driver of their own are
 * listed, with the names of all who belong to them. Each decision answers with the new list.
 */
import { ACTIVITIES } from '../explore/catalogue'
import { tellDecision } from '../messaging/eventNotices'
import type { DevState } from '../state'
import { Refusal } from '../wire/answers'
import { open } from '../wire/routes'
import { flag, record, text } from '../wire/rules'

/** What waits for the organiser, whose part the desk plays. */
export const waitingRegistrations = ({ registrations, events, accounts }: DevState) =>
  registrations
    .list()
    .filter(({ status, driverId }) => status === 'pending' && !driverId)
    .map(({ userId, targetId }) => ({
      user: userId,
      target: targetId,
      crew: registrations
        .list()
        .filter((one) => one.targetId === targetId && (one.driverId ?? one.userId) === userId)
        .map((one) => accounts.byId(one.userId)?.displayName ?? '')
        .join('、'),
      name: events.get(targetId)?.name ?? ACTIVITIES.find(({ id }) => id === targetId)?.name ?? '',
    }))

export const decisionRoutes = [
  open('PUT /dev/entry', { body: record({ by_approval: flag }) }, ({ state, body }) => {
    state.events.letInByHand(body.by_approval)
    // The event's group holds those who take part.
    state.groups.renew('event-yadan')
    return {}
  }),
  open(
    'PUT /dev/registrations',
    { body: record({ user: text, target: text, approved: flag }) },
    ({ state, body: { user, target, approved } }) => {
      const entry = state.registrations.of(user, target)
      const event = state.events.get(target)
      // A target is an event or an activity; events are looked up first.
      const subject = event ?? ACTIVITIES.find(({ id }) => id === target)
      if (!entry || !subject) throw new Refusal(404, 'no such registration')
      // The decision comes first because it returns the entries concerned, and those are the ones
      // to be told.
      const concerned = state.registrations.decide(entry, subject, approved)
      // Only events send notices; a decision on an activity is just recorded.
      if (event) tellDecision(state, event, concerned, approved)
      return waitingRegistrations(state)
    },
  ),
]
