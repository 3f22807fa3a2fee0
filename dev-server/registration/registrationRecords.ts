/*
 * Turns a user's standing towards a race or an explore activity into one record with the same
 * fields for both. The two exported functions reduce their different sources to a common window,
 * and the shared function picks a single state word from it. Nothing is changed or stored, so a
 * caller that has just altered a registration has to ask again.
 */
import type { Account } from '../accounts/accounts'
import type { DemoEvent } from '../events/catalogue'
import { type DemoActivity, hasEnded, isoIn } from '../explore/catalogue'
import type { DevState } from '../state'

// How a user stands to an event or an activity, as every page about it is told.

const iso = (time: number) => new Date(time).toISOString()

interface Window {
  isOver: boolean
  from: number | null
  to: number | null
  limit: number | null
  taken: number
  approval: boolean
  invite: boolean
}

function registrationRecord(
  { registrations }: DevState,
  user: Account | undefined,
  { id, joined }: { id: string; joined: boolean },
  { isOver, from, to, limit, taken, approval, invite }: Window,
) {
  // Without a user the id is undefined, which matches no entry, so a visitor gets the window's
  // state.
  const own = registrations.of(user?.id, id)
  const now = Date.now()
  // The first match wins, so the order is the rule: a pending entry still reads 'pending' after
  // the window has closed, and a full event reads 'full' even to somebody who isn't signed in.
  const state = () => {
    if (isOver) return 'ended'
    if (joined) return 'joined'
    if (own) return own.status
    if (from !== null && now < from) return 'not_open'
    if (to !== null && now > to) return 'closed'
    // A null limit means no cap; with a limit of 20, the twentieth place taken makes it full.
    if (limit !== null && taken >= limit) return 'full'
    if (!user) return 'login_required'
    return invite ? 'invite_required' : 'open'
  }
  return {
    state: state(),
    approval_required: approval,
    invite_required: invite,
    registration_start_time: from === null ? null : iso(from),
    registration_end_time: to === null ? null : iso(to),
    participant_limit: limit,
    taken,
    member_status: joined ? 'active' : null,
    submitted_at: own ? iso(own.submittedAt) : null,
  }
}

export function raceRegistration(state: DevState, event: DemoEvent, user?: Account) {
  const { from, to, limit, taken, approval, invite = false } = event.registration
  const joined = user !== undefined && state.events.takesPart(user, event)
  const isOver = ['finished', 'cancelled', 'archived'].includes(event.status)
  return registrationRecord(state, user, { id: event.id, joined }, { isOver, from, to, limit, taken, approval, invite })
}

export function exploreRegistration(state: DevState, activity: DemoActivity, user?: Account) {
  const { id, members, registration, limit, taken, joinPolicy } = activity
  // An activity without registration days has no bounds, so neither 'not_open' nor 'closed' can
  // come up for it.
  const [from, to] = registration?.map((days) => Date.parse(isoIn(days))) ?? [null, null]
  return registrationRecord(
    state,
    user,
    { id, joined: user !== undefined && members.includes(user.id) },
    {
      isOver: hasEnded(activity),
      from: from ?? null,
      to: to ?? null,
      limit,
      taken,
      approval: joinPolicy === 'approval',
      invite: joinPolicy === 'invite_only',
    },
  )
}
