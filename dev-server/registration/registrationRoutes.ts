/*
 * Handles the requests by which a user fills in a profile, registers for a race, withdraws, or
 * answers a driver's invitation to navigate. A handler finds the event, lets the shared
 * registrations object accept or refuse the change, and then answers with a freshly built record.
 * The number of places taken lives on the event itself and is adjusted here, apart from the
 * entries. Nothing is rolled back when a Refusal is thrown, so checks have to come before changes.
 */
import type { Account } from '../accounts/accounts'
import type { DemoEvent } from '../events/catalogue'
import { tellNavigator } from '../messaging/eventNotices'
import type { DevState } from '../state'
import { Refusal } from '../wire/answers'
import { open, signedIn } from '../wire/routes'
import { anyText, flag, nullable, type Rule, record, refuse, text } from '../wire/rules'
import { exploreRegistrationRoutes } from './exploreRegistrationRoutes'
import type { OrganiserForm } from './raceForms'
import { raceRegistration } from './registrationRecords'

/**
 * Serves three purposes: the empty profile, the body that the PUT accepts, and the choice of what
 * a race form may save. A key added here takes part in all three.
 */
const PROFILE_KEYS = [
  'real_name',
  'id_no',
  'emergency_name',
  'emergency_phone',
  'vehicle_type',
  'vehicle_model',
  'plate_no',
  'navigator',
  'navigator_phone',
  'team_name',
]

/** A text without blanks at its ends, or null. */
const trimmed: Rule<string | null> = (value, name) =>
  value === null || text(value, name) === (value as string).trim()
    ? (value as string | null)
    : refuse(name, 'a trimmed text', value)

/**
 * An answer is one text or a list of texts, and both are checked text by text under the name of
 * their question.
 */
const answers: Rule<Record<string, string | string[]>> = (value, name) => {
  // `typeof` gives 'object' for null and for arrays too, so both have to be turned away
  // separately.
  if (typeof value !== 'object' || value === null || Array.isArray(value)) return refuse(name, 'an object', value)
  for (const [id, answer] of Object.entries(value)) {
    for (const one of Array.isArray(answer) ? answer : [answer]) anyText(one, `${name}.${id}`)
  }
  return value as Record<string, string | string[]>
}

const raceRegistrationBody = record({
  invite_code: nullable(text),
  real_name: text,
  id_no: trimmed,
  emergency_name: trimmed,
  emergency_phone: trimmed,
  vehicle_type: trimmed,
  plate_no: trimmed,
  navigator: trimmed,
  navigator_phone: trimmed,
  team_name: trimmed,
  group_name: trimmed,
  save_profile: flag,
  id_no_consent: flag,
  answers,
  insurance_note: trimmed,
  waiver_agreed: flag,
})

/**
 * Derived from the rule, so a field added to the body above reaches the checks below without a
 * second declaration.
 */
type RaceRegistration = ReturnType<typeof raceRegistrationBody>

/** Which keys belong to which part of a form; the first is what a required part can't do without. */
const PARTS = {
  id_no: ['id_no'],
  emergency: ['emergency_name', 'emergency_phone'],
  vehicle: ['vehicle_type', 'plate_no'],
  navigator: ['navigator', 'navigator_phone'],
  team: ['team_name'],
  group_request: ['group_name'],
} as const

/** An organiser gets what they asked for: nothing less, and nothing of what is nobody's business. */
function checkAgainst(form: OrganiserForm, body: RaceRegistration): void {
  // A level other than 'required' or 'off' lets a part through filled or empty. With `team` off, a
  // `team_name` of any text is refused with 422, and only null passes.
  for (const [part, keys] of Object.entries(PARTS)) {
    const level = form.fields[part as keyof typeof PARTS]
    if (level === 'required' && body[keys[0]] === null) throw new Refusal(422, `${keys[0]}: this event needs it`)
    const extra = level === 'off' ? keys.find((key) => body[key] !== null) : undefined
    if (extra) throw new Refusal(422, `${extra}: this event doesn't ask for it`)
  }
  // Consent matters only when a number was sent; a null `id_no` passes without it.
  if (body.id_no !== null && !body.id_no_consent) throw new Refusal(422, 'id_no: sent without the consent')
  if (form.waiver.text && !body.waiver_agreed) throw new Refusal(422, 'waiver_agreed: the waiver is not agreed to')
  if (form.insurance === 'self' && body.insurance_note === null) throw new Refusal(422, 'insurance_note: is missing')
  // `?.length` catches a missing answer, an empty text and an empty list alike.
  const missing = form.questions.find(({ id, required }) => required && !body.answers[id]?.length)
  if (missing) throw new Refusal(422, `answers.${missing.id}: is missing`)
}

/**
 * Throws 404 for an unknown id, so callers can use the result without a check of their own.
 */
function eventBy({ events }: DevState, id = ''): DemoEvent {
  const event = events.list().find((one) => one.id === id)
  if (!event) throw new Refusal(404, '活动不存在。')
  return event
}

/**
 * Later spreads win: nulls first, so that no key is absent, then what was saved, and last the
 * account's phone, which a saved profile can't override.
 */
const profileRecord = ({ registrations }: DevState, user: Account) => ({
  ...Object.fromEntries(PROFILE_KEYS.map((key) => [key, null])),
  ...registrations.profileOf(user.id),
  phone: user.phone,
})

/**
 * The bib follows from the driver's place in the account list: the first account gets 101, the
 * third 103. Reordering that list would change the numbers.
 */
const invitationRecords = ({ registrations, events, accounts }: DevState, user: Account) => ({
  invitations: registrations.invitationsFor(user).map(({ eventId, driverId }) => ({
    event_id: eventId,
    event_name: events.get(eventId)?.name ?? '',
    driver_name: accounts.byId(driverId)?.displayName ?? '',
    bib_no: String(100 + accounts.list().findIndex(({ id }) => id === driverId) + 1),
  })),
})

export const registrationRoutes = [
  signedIn('GET /api/v1/mobile/registration-profile', {}, ({ state, user }) => profileRecord(state, user)),

  signedIn(
    'PUT /api/v1/mobile/registration-profile',
    { body: record(Object.fromEntries(PROFILE_KEYS.map((key) => [key, trimmed]))) },
    ({ state, user, body }) => {
      // Merges into the saved profile, so keys that the body lacks keep their values.
      state.registrations.saveProfile(user.id, body)
      return profileRecord(state, user)
    },
  ),

  open('GET /api/v1/mobile/events/{event}/registration-form', {}, ({ state, params }) => {
    // Reads the forms directly instead of through `formOf`: an event without its own form gives
    // 404 here, while registering for it falls back to the usual form.
    const form = state.registrations.forms[eventBy(state, params.event).id]
    if (!form) throw new Refusal(404, 'this event has no form of its own')
    return form
  }),

  signedIn(
    'POST /api/v1/mobile/events/{event}/registration',
    { body: raceRegistrationBody },
    ({ state, params, user, body }) => {
      const event = eventBy(state, params.event)
      // Somebody who has joined or has an entry gets another state and is refused here, before
      // anything changes. 'invite_required' may go on because the code is checked next.
      const { state: standing } = raceRegistration(state, event, user)
      if (standing !== 'open' && standing !== 'invite_required') throw new Refusal(409, '现在不能报名。')
      // A wrong code gives 403, and from the sixth wrong one 429. The count is kept per user and
      // shared with the lookup route below.
      if (event.registration.invite) state.registrations.checkInvite(user, body.invite_code, event.id)
      checkAgainst(state.registrations.formOf(event.id), body)
      // Throws for a duplicate, so the count below rises only for a registration that was
      // accepted. One that waits for approval takes a place as well.
      state.registrations.add(user.id, event, event.registration.approval)
      event.registration.taken += 1
      // Comes after the entry is made, so a refused registration leaves no invitation behind and
      // no navigator is told of it.
      if (body.navigator_phone) {
        state.registrations.nameNavigator(event.id, user.id, body.navigator_phone)
        tellNavigator(state, event, user.displayName, body.navigator_phone)
      }
      if (body.save_profile) {
        // Drops what belongs to this race alone, such as the answers and the group. A null in the
        // form replaces a saved value, while `vehicle_model`, which the form lacks, stays as it
        // was.
        const known = Object.entries(body).filter(([key]) => PROFILE_KEYS.includes(key))
        state.registrations.saveProfile(user.id, Object.fromEntries(known) as Record<string, string | null>)
      }
      return raceRegistration(state, event, user)
    },
  ),

  signedIn('DELETE /api/v1/mobile/events/{event}/registration', {}, ({ state, params, user }) => {
    const event = eventBy(state, params.event)
    // Throws unless the entry is pending, which keeps the count from falling twice. A navigator's
    // entry goes along with the driver's, yet one place is freed, because accepting an invitation
    // never raised the count.
    state.registrations.cancel(user.id, event.id)
    event.registration.taken -= 1
    return raceRegistration(state, event, user)
  }),

  signedIn('POST /api/v1/mobile/events/{event}/demo-join', {}, ({ state, params, user }) => {
    const event = eventBy(state, params.event)
    if (!event.isDemo) throw new Refusal(409, '这场活动要填报名表。')
    // `false` makes the user a member at once, whatever the event says about approval.
    state.registrations.add(user.id, event, false)
    event.registration.taken += 1
    return raceRegistration(state, event, user)
  }),

  signedIn('GET /api/v1/mobile/registrations', {}, ({ state, user, origin }) => ({
    registrations: state.registrations.pendingOf(user.id).flatMap(({ targetId, submittedAt }) => {
      // Pending entries may also be for activities; those without an event are left out of the
      // list.
      const event = state.events.get(targetId)
      if (!event) return []
      return [
        {
          event_id: event.id,
          name: event.name,
          location: event.location,
          cover_image_url: `${origin}/media/${event.cover}.png`,
          start_time: new Date(event.startTime).toISOString(),
          end_time: new Date(event.endTime).toISOString(),
          submitted_at: new Date(submittedAt).toISOString(),
        },
      ]
    }),
  })),

  signedIn('POST /api/v1/mobile/invites/lookup', { body: record({ code: text }) }, ({ state, user, body }) => {
    // Gives undefined for an unknown code, after counting it as a wrong try. A known code may open
    // an activity instead of a race, which ends in the 403 below.
    const id = state.registrations.opened(user, body.code)
    if (!id) throw new Refusal(404, '没有找到这个邀请码。')
    const event = state.events.get(id)
    if (!event) throw new Refusal(403, 'not a code of a race')
    return { event_id: event.id, name: event.name }
  }),

  signedIn('GET /api/v1/mobile/me/navigator-invitations', {}, ({ state, user }) => invitationRecords(state, user)),

  signedIn('POST /api/v1/mobile/events/{event}/navigator/{decision}', {}, ({ state, params, user }) => {
    const event = eventBy(state, params.event)
    // Checked before the invitation is touched, since answering uses it up whichever way the
    // decision goes; a second answer gets 404.
    if (params.decision !== 'confirm' && params.decision !== 'decline') throw new Refusal(404, 'no such decision')
    state.registrations.answerInvitation(user, event, params.decision === 'confirm')
    return invitationRecords(state, user)
  }),

  ...exploreRegistrationRoutes,
]
