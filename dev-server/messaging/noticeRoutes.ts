/*
 * Lets a signed-in user read their notices, mark them as read, choose what they want to be told
 * and register a phone. Notices and preferences are looked up in `state.notices` by the user's id
 * and turned into records for the wire. The shape of a request is checked here, while
 * `savePreferences` decides which groups must be present and which can't be turned off.
 */
import type { DevState } from '../state'
import { Refusal } from '../wire/answers'
import { signedIn } from '../wire/routes'
import { anyText, flag, list, nullable, optional, type Rule, record, refuse, text } from '../wire/rules'
import type { Notice } from './notices'

/**
 * The event's name is null both without an event and when the event is no longer found. A notice
 * without a path has no link; with 'event-detail' and 'event-yadan' the link is that path with
 * `eventId` in its params, and a path without an event gets empty params.
 */
const noticeRecord = (state: DevState, notice: Notice) => ({
  id: notice.id,
  kind: notice.kind,
  level: notice.level,
  title: notice.title,
  body: notice.body,
  event_id: notice.eventId,
  event_name: (notice.eventId && state.events.get(notice.eventId)?.name) ?? null,
  link: notice.path && { path: notice.path, params: notice.eventId ? { eventId: notice.eventId } : {} },
  broadcast_id: notice.broadcastId,
  read: notice.read,
  created_at: new Date(notice.createdAt).toISOString(),
  sender_name: notice.sender?.name ?? null,
  sender_role: notice.sender?.role ?? null,
  audience_text: notice.audience,
  sms_sent: notice.sms,
})

/**
 * Checks the values only. Which codes must be there is left to `savePreferences`, so an empty
 * object passes here and is refused there.
 */
const flags: Rule<Record<string, boolean>> = (value, name) =>
  typeof value === 'object' && value !== null && Object.values(value).every((one) => typeof one === 'boolean')
    ? (value as Record<string, boolean>)
    : refuse(name, 'an object of true and false', value)

/**
 * From 00:00 to 23:59, always with two digits for the hour: 07:00 passes, 7:00 and 24:00 don't.
 */
const CLOCK = /^([01]\d|2[0-3]):[0-5]\d$/

function preferencesRecord(state: DevState, userId: string) {
  const { groups, quiet } = state.notices.preferencesOf(userId)
  // Phones are kept by device id, so finding out whether a user has one means going through them.
  const registered = [...state.notices.devices.values()].some((device) => device.userId === userId)
  return { groups, quiet_hours: quiet, push_configured: true, device_registered: registered }
}

export const noticeRoutes = [
  signedIn('GET /api/v1/mobile/notifications', { query: ['before'] }, ({ state, user, query }) => {
    // The app sends `next_before` back as `before` to get the following page. The unread number
    // covers the user's whole list, not just this page.
    const { items, next } = state.notices.page(user.id, query.get('before'))
    return {
      items: items.map((notice) => noticeRecord(state, notice)),
      unread: state.notices.unread(user.id),
      next_before: next,
    }
  }),
  signedIn('GET /api/v1/mobile/notifications/unread-count', {}, ({ state, user }) => ({
    unread: state.notices.unread(user.id),
  })),
  signedIn(
    'POST /api/v1/mobile/notifications/read',
    { body: record({ all: optional(flag), ids: optional(list(text, 1)) }) },
    ({ state, user, body }) => {
      if (body.all === (body.ids !== undefined)) throw new Refusal(422, 'body: expected either all or ids')
      state.notices.markRead(user.id, body.ids ?? null)
      // Counted after the marking, so the app gets its new number without another request.
      return { unread: state.notices.unread(user.id) }
    },
  ),
  signedIn('GET /api/v1/mobile/notifications/{id}', {}, ({ state, user, params }) =>
    noticeRecord(state, state.notices.get(user.id, params.id ?? '')),
  ),
  signedIn('GET /api/v1/mobile/notification-preferences', {}, ({ state, user }) => preferencesRecord(state, user.id)),
  signedIn(
    'PUT /api/v1/mobile/notification-preferences',
    { body: record({ groups: flags, quiet_hours: record({ enabled: flag, start: anyText, end: anyText }) }) },
    ({ state, user, body }) => {
      const { quiet_hours: quiet } = body
      // The times are checked only while quiet hours are on. The start may be later than the end,
      // as in 22:00 to 07:00.
      if (quiet.enabled && !(CLOCK.test(quiet.start) && CLOCK.test(quiet.end))) {
        throw new Refusal(422, 'body.quiet_hours: expected times like 22:00')
      }
      // Throws before it stores anything, so a refused request leaves the earlier preferences as
      // they were.
      state.notices.savePreferences(user.id, body.groups, quiet)
      return preferencesRecord(state, user.id)
    },
  ),
  signedIn(
    'POST /api/v1/mobile/push-devices',
    { body: record({ token: text, device_id: text, device_name: nullable(text), app_version: nullable(text) }) },
    ({ state, user, body }) => {
      // A phone belongs to whoever registered it last.
      state.notices.devices.set(body.device_id, { userId: user.id, token: body.token })
      return {}
    },
  ),
  signedIn('DELETE /api/v1/mobile/push-devices/{id}', {}, ({ state, params }) => {
    state.notices.devices.delete(params.id ?? '')
    return {}
  }),
]
