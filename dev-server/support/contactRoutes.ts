/*
 * Takes in enquiries and feedback from the app and hands them to the shared feedback state. An
 * enquiry can come with or without signing in, and both ways end in takeLead. A form token is
 * issued by one route, kept in the state and spent by the enquiry that brings it. Feedback needs a
 * signed-in user, who can then list the answers and mark them as seen.
 */
import { randomUUID } from 'node:crypto'
import type { DevState } from '../state'
import { Refusal } from '../wire/answers'
import { file, MB, repeated } from '../wire/forms'
import { open, signedIn } from '../wire/routes'
import { anyText, flag, matching, nullable, oneOf, optional, record, text } from '../wire/rules'

const lead = record({
  contact_name: text,
  phone: matching(/^1[3-9]\d{9}$/, 'a mobile number without blanks'),
  organization: nullable(text),
  intent: oneOf('host_event', 'learn_platform', 'partnership', 'other'),
  activity_type: nullable(oneOf('explore', 'training', 'race', 'city_walk', 'other')),
  expected_size: nullable(oneOf('lt20', '20_50', '50_100', 'gt100')),
  expected_month: nullable(matching(/^\d{4}-(0[1-9]|1[0-2])$/, 'a month like 2027-03')),
  message: nullable(text),
  consent: flag,
  source: text,
  source_path: oneOf('/app'),
  website: anyText,
  form_token: nullable(text),
})

/**
 * The token is checked last, because checking also spends it: a form refused for another reason
 * can be sent again with the same token.
 */
function takeLead({ feedback }: DevState, body: ReturnType<typeof lead>) {
  if (!body.consent) throw new Refusal(422, '请先同意隐私政策。')
  if (body.website !== '') throw new Refusal(422, 'body.website: people never fill it')
  // The chain yields the first of the three that is not null, so one of them is enough for a
  // refusal.
  if (body.intent !== 'host_event' && (body.activity_type ?? body.expected_size ?? body.expected_month)) {
    throw new Refusal(422, 'body: only an event has a type, a size and a month')
  }
  // Deleting from the set tells whether the token was there, so a second use of it gets the 409. A
  // null token skips this step.
  if (body.form_token !== null && !feedback.formTokens.delete(body.form_token)) {
    throw new Refusal(409, '表单已过期，请重新提交。')
  }
  feedback.leads.push(body)
  return {}
}

const feedbackForm = record({
  category: oneOf('feature', 'bug', 'other'),
  content: text,
  contact: optional(text),
  source: text,
  app_version: optional(text),
  platform: optional(oneOf('android')),
  os_version: optional(text),
  device_model: optional(text),
  event_id: optional(text),
  track_id: optional(text),
  screenshots: repeated(file(['image/jpeg'], 8 * MB), 0, 3),
})

export const contactRoutes = [
  open('GET /api/v1/public/leads/form-token', {}, ({ state }) => {
    const token = randomUUID()
    state.feedback.formTokens.add(token)
    return { token }
  }),
  open('POST /api/v1/public/leads', { body: lead }, ({ state, body }) => takeLead(state, body)),
  signedIn('POST /api/v1/mobile/leads', { body: lead }, ({ state, body }) => takeLead(state, body)),

  signedIn('POST /api/v1/mobile/feedback', { form: feedbackForm }, ({ state, user, body }) => {
    // What remains in fields are the contact, the source and the optional details of app, phone,
    // event and track, which are stored together as they came.
    const { category, content, screenshots, ...fields } = body
    if (category !== 'bug' && (fields.event_id ?? fields.track_id)) {
      throw new Refusal(422, 'body: only a fault names its event and track')
    }
    const { id } = state.feedback.add({ userId: user.id, category, content, screenshots, fields })
    return { id }
  }),
  signedIn('GET /api/v1/mobile/feedback', {}, ({ state, user }) => state.feedback.listOf(user.id)),
  signedIn('POST /api/v1/mobile/feedback/seen', {}, ({ state, user }) => {
    state.feedback.markSeen(user.id)
    return {}
  }),
]
