import type { Href } from 'expo-router'
import { textOrNull } from '@/server/readers'
import type { GlyphName } from '@/ui/Glyph'
import type { Notification } from './notices'

interface Kind {
  glyph: GlyphName
  /** The page of its event that the server may lead to. */
  page?: '/event-detail' | '/result-event'
}

/** Each kind of notice is one row. */
const KINDS = new Map<string, Kind>([
  ['registration_result', { glyph: 'checkmark-circle-outline', page: '/event-detail' }],
  ['event_added', { glyph: 'person-add-outline' }],
  ['organizer_notice', { glyph: 'megaphone-outline' }],
  ['roadbook_update', { glyph: 'book-outline', page: '/event-detail' }],
  ['start_time', { glyph: 'time-outline' }],
  ['departure_reminder', { glyph: 'alarm-outline' }],
  ['event_change', { glyph: 'alert-circle-outline' }],
  ['results', { glyph: 'trophy-outline', page: '/result-event' }],
  ['account', { glyph: 'shield-checkmark-outline' }],
])

export const OTHER_GLYPH: GlyphName = 'notifications-outline'

export const glyphOf = ({ kind, title }: Pick<Notification, 'kind' | 'title'>): GlyphName =>
  kind === 'registration_result' && title.startsWith('报名没通过')
    ? 'close-circle-outline'
    : (KINDS.get(kind)?.glyph ?? OTHER_GLYPH)

/** The page that a notice opens. What was told to many always opens as a notice, with its sender. */
export function hrefOf({ id, eventId, broadcastId, link }: Notification): Href {
  const pathname = [...KINDS.values()].find(({ page }) => page === `/${link?.path}`)?.page
  const event = textOrNull(link?.params.eventId) ?? eventId
  if (broadcastId || !pathname || !event) return { pathname: '/notification', params: { id } }
  return { pathname, params: { eventId: event } }
}
