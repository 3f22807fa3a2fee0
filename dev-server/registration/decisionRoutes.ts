import { Refusal } from '../answers'
import { ACTIVITIES } from '../explore/catalogue'
import { open } from '../routes'
import { flag, record, text } from '../rules'
import type { DevState } from '../state'

/** What waits for the organiser, whose part the desk plays. */
export const waitingRegistrations = ({ registrations, events, accounts }: DevState) =>
  registrations
    .list()
    .filter(({ status }) => status === 'pending')
    .map(({ userId, targetId }) => ({
      user: userId,
      target: targetId,
      driver: accounts.byId(userId)?.displayName ?? '',
      name: events.get(targetId)?.name ?? ACTIVITIES.find(({ id }) => id === targetId)?.name ?? '',
    }))

export const decisionRoutes = [
  open(
    'PUT /dev/registrations',
    { body: record({ user: text, target: text, approved: flag }) },
    ({ state, body: { user, target, approved } }) => {
      const entry = state.registrations.of(user, target)
      const subject = state.events.get(target) ?? ACTIVITIES.find(({ id }) => id === target)
      if (!entry || !subject) throw new Refusal(404, 'no such registration')
      state.registrations.decide(entry, subject, approved)
      return waitingRegistrations(state)
    },
  ),
]
