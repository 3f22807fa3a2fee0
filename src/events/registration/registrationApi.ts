/*
 * Carries registrations to and from the server: the saved profile, the organiser's form,
 * registering, cancelling and looking up invite codes. The body builders decide what an organiser
 * gets, and `changeStanding` sends it by the path and API of its kind. Changes to the profile or
 * the standing are paired with a look that reads the state back and gives null unless it is the
 * one wanted. Both go to `confirmed`, or to `confirmedMaking` where the caller describes what is
 * being made.
 */
import { apiRequest } from '@/server/apiRequest'
import { confirmed, confirmedMaking, type Making } from '@/server/confirmed'
import { isForbidden, isNotFound } from '@/server/meaning'
import { fieldsOf, isFields, plainText } from '@/server/readers'
import { type Answers, DEFAULT_RACE_FORM, parseRaceForm, type RaceForm } from './raceForm'
import { isTakingPart, normalizeRegistration, type Registration, type RegistrationKind } from './registration'
import { type FormPart, fieldOf, RACE_FIELDS } from './registrationFields'
import {
  isSameProfile,
  parseRegistrationProfile,
  type RegistrationProfile,
  registrationProfileBody,
  trimmedOrNull,
} from './registrationProfile'
import { RegistrationError, registrationRequest } from './registrationRequest'

export const fetchRegistrationProfile = async (token: string): Promise<RegistrationProfile> =>
  parseRegistrationProfile(
    await registrationRequest('/mobile/registration-profile', { token, fallback: '报名资料加载失败。' }),
  )

/** Gives what the server stored. */
export const saveRegistrationProfile = (token: string, profile: RegistrationProfile): Promise<RegistrationProfile> =>
  confirmed(
    async () =>
      parseRegistrationProfile(
        await registrationRequest('/mobile/registration-profile', {
          method: 'PUT',
          token,
          body: registrationProfileBody(profile),
          fallback: '保存没有成功。',
        }),
      ),
    async () => {
      const stored = await fetchRegistrationProfile(token)
      // A stored profile that differs from the one sent is no proof that this save arrived, so it
      // gives null.
      return isSameProfile(stored, profile) ? stored : null
    },
  )

/**
 * The id is encoded so that a slash or a question mark in it can't change the path. The `/api/v1`
 * prefix isn't included: fetchRaceForm adds it for apiRequest.
 */
const raceAt = (eventId: string, what: string) => `/mobile/events/${encodeURIComponent(eventId)}/${what}`

/**
 * The organiser's form, or the usual one where there is none. Without an answer there is no form: nobody may agree to
 * a text that they haven't seen.
 */
export async function fetchRaceForm(eventId: string): Promise<RaceForm> {
  const answer = await apiRequest(`/api/v1${raceAt(eventId, 'registration-form')}`, { answerMayBeEmpty: true })
  // Both mean that the organiser has set up no form. No other answer may lead to the default.
  const isMissing = isNotFound(answer) || (answer.ok && answer.json === null)
  if (isMissing) return DEFAULT_RACE_FORM
  // parseRaceForm makes a usual form out of anything, even null. A failure that got that far would
  // show an empty waiver, and the user would register without seeing the organiser's.
  if (!answer.ok || !isFields(answer.json)) {
    throw new RegistrationError(answer.detail ?? '报名表加载失败，请稍后重试。', answer.status)
  }
  return parseRaceForm(answer.json)
}

export interface RaceRegistrationInput {
  inviteCode?: string
  /** What the user typed or had saved; `form` says which parts of it the organiser gets. */
  profile: RegistrationProfile
  idNoConsent: boolean
  answers: Answers
  insuranceNote: string
  waiverAgreed: boolean
  groupName: string
  saveProfile?: boolean
}

/**
 * A part that is off is sent as null, not left out. The form hook compares two such bodies to find
 * a changed profile, so a change in a part that the organiser doesn't ask for goes unnoticed
 * there, as it should.
 */
export function raceRegistrationBody(form: RaceForm, input: RaceRegistrationInput) {
  const { profile } = input
  const asked = (part: FormPart, text: string) => (form.fields[part] === 'off' ? null : trimmedOrNull(text))
  return {
    ...Object.fromEntries(RACE_FIELDS.map(({ name, part }) => [fieldOf(name).key, asked(part, profile[name])])),
    invite_code: input.inviteCode || null,
    real_name: profile.realName.trim(),
    group_name: asked('group_request', input.groupName),
    save_profile: input.saveProfile === true,
    id_no_consent: form.fields.id_no !== 'off' && input.idNoConsent,
    answers: input.answers,
    insurance_note: form.insurance === 'self' ? trimmedOrNull(input.insuranceNote) : null,
    waiver_agreed: input.waiverAgreed,
  }
}

interface Target {
  kind: RegistrationKind
  id: string
  token: string
}

/** Asks how the user stands to the event or the activity. Null unless they take part, or don't, as `takesPart` says. */
export async function standingIf(takesPart: boolean, { kind, id, token }: Target): Promise<Registration | null> {
  const page =
    kind === 'race'
      ? registrationRequest(`/mobile/public-events/${encodeURIComponent(id)}`, { token, fallback: '' })
      : registrationRequest(`/public/activities/${encodeURIComponent(id)}`, { api: 'explore', token, fallback: '' })
  const standing = normalizeRegistration(fieldsOf(await page).registration)
  // After a cancellation `takesPart` is false: "open" is given back, "pending" gives null. An
  // answer without a readable registration gives null either way.
  return standing && isTakingPart(standing) === takesPart ? standing : null
}

interface Change {
  method: 'POST' | 'DELETE'
  /** What is posted, or deleted, below the event or the activity. */
  what?: 'registration' | 'demo-join'
  body?: object
  /**
   * Describes the registration being made. Registering passes one; cancelling and joining a demo
   * do without.
   */
  making?: Making
  fallback: string
}

const REGISTER: Change = { method: 'POST', fallback: '报名没有成功。' }
const CANCEL: Change = { method: 'DELETE', fallback: '取消没有成功。' }

/** Gives how the user stands after it. */
function changeStanding(
  target: Target,
  { what = 'registration', making, ...request }: Change,
): Promise<Registration | null> {
  const { kind, id, token } = target
  const path = kind === 'race' ? raceAt(id, what) : `/me/activities/${encodeURIComponent(id)}/${what}`
  const api = kind === 'race' ? 'main' : 'explore'
  const change = async () => normalizeRegistration(await registrationRequest(path, { ...request, token, api }))
  // The method alone says what to look for: after a POST the user should take part, after a DELETE
  // they shouldn't.
  const look = () => standingIf(request.method === 'POST', target)
  return making ? confirmedMaking(making, change, look) : confirmed(change, look)
}

type Answer = Promise<Registration | null>
/**
 * Lets the form hook choose either register function and call it with one body. The types don't
 * tie a body to its kind, so the caller has to pair them.
 */
type Body = ReturnType<typeof raceRegistrationBody> | ReturnType<typeof exploreRegistrationBody>

export const registerRace = (token: string, id: string, body: Body, making: Making): Answer =>
  changeStanding({ kind: 'race', id, token }, { ...REGISTER, body, making })

export const cancelRace = (token: string, id: string): Answer => changeStanding({ kind: 'race', id, token }, CANCEL)

export const joinDemoRace = (token: string, id: string): Answer =>
  changeStanding({ kind: 'race', id, token }, { method: 'POST', what: 'demo-join', fallback: '没有加入成功。' })

export interface ExploreRegistrationInput {
  inviteCode?: string
  profile: RegistrationProfile
  partySize: number
}

/**
 * Takes the named values and nothing else: a `saveProfile` passed along by the form hook isn't
 * sent, and the hook saves the profile itself after an explore registration. Name and phone stay
 * texts even when empty, unlike the optional ones.
 */
export const exploreRegistrationBody = ({ inviteCode, profile, partySize }: ExploreRegistrationInput) => ({
  invite_code: inviteCode || null,
  real_name: profile.realName.trim(),
  phone: profile.phone.trim(),
  party_size: partySize,
  emergency_name: trimmedOrNull(profile.emergencyName),
  emergency_phone: trimmedOrNull(profile.emergencyPhone),
  vehicle_model: trimmedOrNull(profile.vehicleModel),
  plate_no: trimmedOrNull(profile.plateNo),
})

export const registerExplore = (token: string, id: string, body: Body, making: Making): Answer =>
  changeStanding({ kind: 'explore', id, token }, { ...REGISTER, body, making })

export const cancelExplore = (token: string, id: string): Answer =>
  changeStanding({ kind: 'explore', id, token }, CANCEL)

/** What an invite code opens. */
export interface InviteMatch {
  kind: RegistrationKind
  id: string
  name: string
}

/** The codes of races and of explore activities look alike: one that the main API forbids may be an activity's. */
export async function lookupInvite(token: string, code: string): Promise<InviteMatch> {
  const ask = (api: 'main' | 'explore', path: string) =>
    registrationRequest(path, { api, method: 'POST', token, body: { code }, fallback: '没有成功，请稍后重试。' })
  try {
    const { event_id, name } = fieldsOf(await ask('main', '/mobile/invites/lookup'))
    return { kind: 'race', id: plainText(event_id), name: plainText(name) }
  } catch (error) {
    // Other failures, such as a lost connection, say nothing about the code. Asking the second API
    // then would hide the real cause.
    if (!isForbidden(error)) throw error
    // A failure here reaches the caller: there is no third place to ask.
    const { activity_id, name } = fieldsOf(await ask('explore', '/me/invites/lookup'))
    return { kind: 'explore', id: plainText(activity_id), name: plainText(name) }
  }
}
