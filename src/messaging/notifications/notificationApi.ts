/*
 * Wraps the notice, preference and push-device endpoints in typed calls that keep no state of
 * their own. Requests go through `ask`, which adds the token and a fallback message and hands the
 * answer's JSON to a reader; removing a device is the exception and calls `apiRequest` directly.
 * Marking notices read and registering a device are wrapped in `sentAgain`. Saving preferences is
 * wrapped in `confirmed` instead, with a second function that reads the stored preferences back
 * and compares them with the wish.
 */
import { type ApiRequest, apiRequest } from '@/server/apiRequest'
import { confirmed, sentAgain } from '@/server/confirmed'
import { fetchMobile } from '@/server/mobileApi'
import { fieldsOf, isFields, numberOrNull } from '@/server/readers'
import {
  type Notification,
  type NotificationPage,
  type NotificationSettings,
  parseNotification,
  parsePage,
  parseSettings,
  type QuietHours,
} from './notices'

/**
 * `request` is spread last, so a field given there wins over the shared fallback.
 */
const ask = <T>(token: string, path: string, request: ApiRequest & { read: (json: unknown) => T | null }) =>
  fetchMobile(path, { token, fallback: '加载失败，请稍后再试。', ...request })

const readUnread = (json: unknown): number | null => numberOrNull(fieldsOf(json).unread)

/**
 * What `isFields` turns down gives null and never reaches `parseSettings`.
 */
const readSettings = (json: unknown): NotificationSettings | null => (isFields(json) ? parseSettings(json) : null)

/** The newest page; the next older one begins `before` the cursor that came with this one. */
export const fetchNotifications = (accessToken: string, before?: string): Promise<NotificationPage> =>
  ask(accessToken, `/notifications${before ? `?before=${encodeURIComponent(before)}` : ''}`, {
    read: parsePage,
  })

export const fetchUnreadCount = (accessToken: string): Promise<number> =>
  ask(accessToken, '/notifications/unread-count', { read: readUnread })

/**
 * The id is encoded, so that a slash or question mark in it stays within one path segment.
 */
export const fetchNotification = (accessToken: string, id: string): Promise<Notification> =>
  ask(accessToken, `/notifications/${encodeURIComponent(id)}`, { read: parseNotification })

/** Gives how many are still unread. */
export const markRead = (accessToken: string, what: { all: true } | { ids: string[] }): Promise<number> =>
  sentAgain(() => ask(accessToken, '/notifications/read', { method: 'POST', body: what, read: readUnread }))

export const fetchSettings = (accessToken: string): Promise<NotificationSettings> =>
  ask(accessToken, '/notification-preferences', { read: readSettings })

/**
 * Groups are a map here and in the request, while the stored settings list them as entries with
 * `code` and `enabled`.
 */
export interface WishedSettings {
  /** By the group's code. */
  groups: Record<string, boolean>
  quietHours: QuietHours
}

export const saveSettings = (
  accessToken: string,
  { groups, quietHours }: WishedSettings,
): Promise<NotificationSettings> =>
  confirmed(
    () =>
      ask(accessToken, '/notification-preferences', {
        method: 'PUT',
        body: { groups, quiet_hours: quietHours },
        read: readSettings,
      }),
    async () => {
      const stored = await fetchSettings(accessToken)
      // The three values are compared as one text, such as `true,22:00,07:00`; `join` writes null
      // as empty text, so null equals an empty time.
      const { enabled, start, end } = stored.quietHours
      // Goes through the groups that the server lists: one missing from `groups` compares with
      // undefined and counts as not saved, while a wished code that the server doesn't list is
      // ignored.
      const isSaved =
        stored.groups.every((group) => group.enabled === groups[group.code]) &&
        [enabled, start, end].join() === [quietHours.enabled, quietHours.start, quietHours.end].join()
      return isSaved ? stored : null
    },
  )

export interface PushDevice {
  /** How the push channel finds this phone. */
  token: string
  deviceId: string
  deviceName?: string
  appVersion?: string
}

export async function registerPushDevice(accessToken: string, device: PushDevice): Promise<void> {
  // JSON leaves out undefined values, so absent ones become null to keep their keys in the body.
  const { token, deviceId, deviceName = null, appVersion = null } = device
  const body = { token, device_id: deviceId, device_name: deviceName, app_version: appVersion }
  // The answer's content doesn't matter, so `read` accepts whatever comes. `as const` keeps
  // `method` a literal instead of a string.
  const request = { method: 'POST', body, answerMayBeEmpty: true, read: () => true } as const
  await sentAgain(() => ask(accessToken, '/push-devices', request))
}

/** By the device's id. Never fails. @public */
export async function removePushDevice(accessToken: string, deviceId: string): Promise<void> {
  const path = `/api/v1/mobile/push-devices/${encodeURIComponent(deviceId)}`
  await apiRequest(path, { method: 'DELETE', token: accessToken, answerMayBeEmpty: true }).catch(() => {})
}
