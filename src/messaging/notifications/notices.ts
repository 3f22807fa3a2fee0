import { now as currentTime } from '@/platform/clock'
import { fieldsOf, isFields, numberOrNull, plainText, recordsOf, textOrNull } from '@/server/readers'
import { namesTime } from '@/ui/texts/beijingTime'
import { clockText, timeOf } from '@/ui/texts/localTime'

/** Clock texts of 24 hours; the end may lie on the next day. */
export const DEFAULT_QUIET_HOURS = { enabled: true, start: '22:00', end: '07:00' }
export type QuietHours = typeof DEFAULT_QUIET_HOURS

const parseLink = (value: unknown) =>
  isFields(value) ? { path: plainText(value.path), params: fieldsOf(value.params) } : null

const textOr = (value: unknown): string | null => (typeof value === 'string' ? value : null)

/** Null for a notice without an id: it could neither be opened nor marked. */
export function parseNotification(value: unknown) {
  const raw = fieldsOf(value)
  const id = textOrNull(raw.id)
  if (id === null) return null
  return {
    id,
    kind: plainText(raw.kind),
    /** "critical", "warning" or "info". */
    level: plainText(raw.level) || 'info',
    title: plainText(raw.title),
    body: plainText(raw.body),
    eventId: textOr(raw.event_id),
    eventName: textOr(raw.event_name),
    link: parseLink(raw.link),
    /** Set when the notice was told to many at once. */
    broadcastId: textOr(raw.broadcast_id),
    read: Boolean(raw.read),
    /** The time as the server wrote it. */
    createdAt: plainText(raw.created_at),
    senderName: textOr(raw.sender_name),
    senderRole: textOr(raw.sender_role),
    /** Whom else it was sent to. */
    audienceText: textOr(raw.audience_text),
    smsSent: Boolean(raw.sms_sent),
  }
}
/** Something that the organiser or the app's server told the user. */
export type Notification = NonNullable<ReturnType<typeof parseNotification>>

/** Where a notice leads. @public */
export type NotificationLink = NonNullable<Notification['link']>

export function parsePage(value: unknown) {
  const { items, unread, next_before } = fieldsOf(value)
  if (!Array.isArray(items)) return null
  return {
    /** Newest first. */
    items: items.map(parseNotification).filter((notice) => notice !== null),
    /** How many of all the user's notices are unread. */
    unread: numberOrNull(unread) ?? 0,
    nextBefore: textOrNull(next_before),
  }
}
export type NotificationPage = NonNullable<ReturnType<typeof parsePage>>

export function parseSettings(value: unknown) {
  const { groups, quiet_hours: quiet, push_configured, device_registered } = fieldsOf(value)
  const hours = fieldsOf(quiet)
  return {
    groups: recordsOf(groups)
      .filter(({ code }) => typeof code === 'string')
      .map(({ code, title, detail, enabled, locked }) => ({
        code: plainText(code),
        title: plainText(title),
        detail: plainText(detail),
        enabled: enabled === true,
        /** The user can't switch it off. */
        locked: locked === true,
      })),
    quietHours: isFields(quiet)
      ? {
          enabled: hours.enabled !== false,
          start: textOrNull(hours.start) ?? DEFAULT_QUIET_HOURS.start,
          end: textOrNull(hours.end) ?? DEFAULT_QUIET_HOURS.end,
        }
      : DEFAULT_QUIET_HOURS,
    pushConfigured: push_configured === true,
    // The settings page warns only when the server clearly says no.
    deviceRegistered: device_registered !== false,
  }
}
export type NotificationSettings = ReturnType<typeof parseSettings>

/** @public */
export type NotificationGroup = NotificationSettings['groups'][number]

/** Whether a notice names the time of a start: organisers write it by Beijing's clock. */
export const namesStart = ({ title, body }: Pick<Notification, 'title' | 'body'>): boolean =>
  [title, body].some((text) => text.includes('发车') && namesTime(text))

const DAY_MS = 86_400_000

const midnightOf = (ms: number): number => new Date(ms).setHours(0, 0, 0, 0)

export const dayText = (date: Date): string => `${date.getMonth() + 1} 月 ${date.getDate()} 日`

/** A clock time today and yesterday, a date for any other day. */
export function noticeTime(createdAt: string, now: number = currentTime()): string {
  const time = timeOf(createdAt)
  if (time === null) return ''
  const date = new Date(time)
  // Rounded: some days have 23 hours, some 25.
  const days = Math.round((midnightOf(now) - midnightOf(time)) / DAY_MS)
  if (days === 0) return clockText(time)
  return days === 1 ? `昨天 ${clockText(time)}` : dayText(date)
}

/** A notice without a readable time stands with the earlier ones. */
export function splitByDay(notices: readonly Notification[], now: number = currentTime()) {
  const today = midnightOf(now)
  const isToday = ({ createdAt }: Notification) => (timeOf(createdAt) ?? 0) >= today
  return { today: notices.filter(isToday), earlier: notices.filter((notice) => !isToday(notice)) }
}
