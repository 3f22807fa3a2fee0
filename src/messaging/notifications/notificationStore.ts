import { requestNotificationsWithRationale } from '@/consent/permissions/permissions'
import { buildSettings } from '@/platform/buildSettings'
import { RanvikPush } from '@/platform/ranvikPush'
import { create } from '@/platform/store'
import { ask, type Question } from '@/server/answers'
import { errorText } from '@/server/apiRequest'
import { getOrCreateDeviceId } from '@/session/deviceIdentity'
import { signedInUserId } from '@/session/signedInUser'
import type { Notification } from './notices'
import { fetchNotifications, fetchUnreadCount, markRead, registerPushDevice } from './notificationApi'

/** How far this phone has come with the push channel; "unsupported" in a build without it. */
export type PushPhase = 'registering' | 'unsupported' | 'unconfigured' | 'denied' | 'registered' | 'failed'

interface NotificationState {
  /** The newest page, newest first. */
  items: Notification[]
  /** Of all the user's notices. */
  unread: number
  loading: boolean
  error: string | null
  pushPhase: PushPhase
  pushError: string | null
}

interface NotificationStore extends NotificationState {
  /** Never fails; after a failure the last good list stays. */
  load: (accessToken: string) => Promise<void>
  refreshUnread: (accessToken: string) => Promise<void>
  /** What the two ask; these reject. */
  bringIn: (accessToken: string) => Promise<void>
  countUnread: (accessToken: string) => Promise<void>
  markAllRead: (accessToken: string) => Promise<void>
  /** On the phone alone. */
  markOneRead: (id: string) => void
  registerPush: (accessToken: string) => Promise<void>
  reset: () => void
}

const NO_NOTICES = { items: [], unread: 0, error: null }

/** Answered once the store has them. */
export const noticesOf = (accessToken: string): Question<true> => ({
  key: `notices ${signedInUserId()}`,
  load: async () => {
    await useNotificationStore.getState().bringIn(accessToken)
    return true
  },
})

export const unreadOf = (accessToken: string): Question<void> => ({
  key: `unread-notices ${signedInUserId()}`,
  load: () => useNotificationStore.getState().countUnread(accessToken),
})

/** What the signed-in user was told. In memory alone. */
export const useNotificationStore = create<NotificationStore>()((set, get) => {
  let owner: string | null = null
  /** Counts what is asked and what is done, so that an answer can be told from what came after its question. */
  let moment = 0
  let countFrom = 0
  let lastLoad = 0
  /** When notices were read on this phone, by their id; under "" all of them. */
  let readAt = new Map<string, number>()

  function forget(userId: string | null) {
    owner = userId
    lastLoad = 0
    readAt = new Map()
    set({ ...NO_NOTICES, loading: false })
  }

  /** Before asking: moves the store to the signed-in user. */
  function begin() {
    const userId = signedInUserId()
    if (userId !== owner) forget(userId)
    moment += 1
    const asked = moment
    return {
      asked,
      isMine: () => owner === userId && signedInUserId() === userId,
      /** Unless a later count is known. */
      showUnread(unread: number) {
        if (asked < countFrom) return
        countFrom = asked
        set({ unread })
      },
    }
  }

  function readNow(id: string) {
    moment += 1
    countFrom = moment
    readAt.set(id, moment)
  }

  return {
    ...NO_NOTICES,
    loading: false,
    pushPhase: RanvikPush ? 'registering' : 'unsupported',
    pushError: null,

    async load(accessToken) {
      await ask(noticesOf(accessToken)).catch(() => {})
    },

    async bringIn(accessToken) {
      const { asked, isMine, showUnread } = begin()
      lastLoad = asked
      const isLast = () => isMine() && lastLoad === asked
      set({ loading: true, error: null })
      try {
        const { items, unread } = await fetchNotifications(accessToken)
        if (!isLast()) return
        const isReadSince = (id: string) => Math.max(readAt.get(id) ?? 0, readAt.get('') ?? 0) > asked
        set({ items: items.map((notice) => (isReadSince(notice.id) ? { ...notice, read: true } : notice)) })
        showUnread(unread)
      } catch (error) {
        if (isLast()) set({ error: errorText(error, '加载失败') })
        throw error
      } finally {
        if (isLast()) set({ loading: false })
      }
    },

    refreshUnread: (accessToken) => ask(unreadOf(accessToken)).catch(() => {}),

    async countUnread(accessToken) {
      const { isMine, showUnread } = begin()
      const unread = await fetchUnreadCount(accessToken)
      if (isMine()) showUnread(unread)
    },

    async markAllRead(accessToken) {
      const { isMine } = begin()
      const unread = await markRead(accessToken, { all: true })
      if (!isMine()) return
      readNow('')
      set({ unread, items: get().items.map((notice) => ({ ...notice, read: true })) })
    },

    markOneRead(id) {
      const { items, unread } = get()
      if (!items.some((notice) => notice.id === id && !notice.read)) return
      readNow(id)
      set({
        items: items.map((notice) => (notice.id === id ? { ...notice, read: true } : notice)),
        unread: Math.max(0, unread - 1),
      })
    },

    async registerPush(accessToken) {
      if (!RanvikPush) return set({ pushPhase: 'unsupported' })
      if (!RanvikPush.configured()) return set({ pushPhase: 'unconfigured' })
      const userId = signedInUserId()
      const isOver = () => signedInUserId() !== userId
      set({ pushPhase: 'registering', pushError: null })
      try {
        const allowed = await requestNotificationsWithRationale()
        if (isOver()) return
        if (!allowed) return set({ pushPhase: 'denied' })
        const token = await RanvikPush.register()
        const deviceId = await getOrCreateDeviceId()
        // Else the phone would be told what belongs to somebody else.
        if (isOver()) return
        await registerPushDevice(accessToken, { token, deviceId, appVersion: buildSettings.versionName })
        if (!isOver()) set({ pushPhase: 'registered' })
      } catch (error) {
        if (!isOver()) set({ pushPhase: 'failed', pushError: errorText(error, '推送登记失败') })
      }
    },

    reset: () => forget(null),
  }
})
