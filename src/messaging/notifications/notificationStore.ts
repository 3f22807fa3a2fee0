import { requestNotificationsWithRationale } from '@/consent/permissions/permissions'
import { buildSettings } from '@/platform/buildSettings'
import { RanvikPush } from '@/platform/ranvikPush'
import { create } from '@/platform/store'
import { ask, type Question } from '@/server/answers'
import { errorText } from '@/server/apiRequest'
import { useAuthStore } from '@/session/authStore'
import { getOrCreateDeviceId } from '@/session/deviceIdentity'
import { signedInUserId } from '@/session/signedInUser'
import type { Notification } from './notices'
import { fetchNotifications, fetchUnreadCount, markRead, registerPushDevice } from './notificationApi'

/** How far this phone has come with the push channel; "unsupported" in a build without it. */
export type PushPhase = 'registering' | 'unsupported' | 'unconfigured' | 'denied' | 'registered' | 'failed'

interface NotificationState {
  /** The newest page, newest first. */
  items: Notification[]
  /** How many of all the user's notices are unread. */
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
  markAllRead: (accessToken: string) => Promise<void>
  /** Marks the notice on this phone alone. */
  markOneRead: (id: string) => void
  registerPush: (accessToken: string) => Promise<void>
  reset: () => void
}

const NOTHING = { items: [], unread: 0, loading: false, error: null }

// A notice that is read here counts as read at once, and the answer to an earlier question doesn't know it yet. So all
// questions and readings are numbered.
let lastNumber = 0
/** The number of each notice's reading on this phone; under "" that of all notices. */
const readings = new Map<string, number>()
/** The question or the reading that the count of unread notices is from. */
let countedBy = 0

function nextNumber(): number {
  lastNumber += 1
  return lastNumber
}

function noteReading(id: string): void {
  countedBy = nextNumber()
  readings.set(id, countedBy)
}

/** The server's count of unread notices, unless a later one is known. */
function latestCount(question: number, unread: number): number {
  if (question < countedBy) return useNotificationStore.getState().unread
  countedBy = question
  return unread
}

export const noticesOf = (accessToken: string): Question<Pick<NotificationState, 'items' | 'unread'>> => ({
  key: 'notices',
  whose: signedInUserId(),
  load: async () => {
    const question = nextNumber()
    const { items, unread } = await fetchNotifications(accessToken)
    const isReadSince = (id: string) => Math.max(readings.get(id) ?? 0, readings.get('') ?? 0) > question
    return {
      items: items.map((notice) => (isReadSince(notice.id) ? { ...notice, read: true } : notice)),
      unread: latestCount(question, unread),
    }
  },
  show: (notices) => useNotificationStore.setState(notices),
})

export const unreadOf = (accessToken: string): Question<number> => ({
  key: 'unread-notices',
  whose: signedInUserId(),
  load: async () => latestCount(nextNumber(), await fetchUnreadCount(accessToken)),
  show: (unread) => useNotificationStore.setState({ unread }),
})

/** The notices of the signed-in user. In memory alone. */
export const useNotificationStore = create<NotificationStore>()((set, get) => ({
  ...NOTHING,
  pushPhase: RanvikPush ? 'registering' : 'unsupported',
  pushError: null,

  async load(accessToken) {
    const userId = signedInUserId()
    set({ loading: true, error: null })
    const error = await ask(noticesOf(accessToken)).then(
      () => null,
      (failure) => errorText(failure, '加载失败'),
    )
    if (signedInUserId() === userId) set({ loading: false, error })
  },

  async refreshUnread(accessToken) {
    await ask(unreadOf(accessToken)).catch(() => {})
  },

  async markAllRead(accessToken) {
    const userId = signedInUserId()
    const unread = await markRead(accessToken, { all: true })
    if (signedInUserId() !== userId) return
    noteReading('')
    set({ unread, items: get().items.map((notice) => ({ ...notice, read: true })) })
  },

  markOneRead(id) {
    const { items, unread } = get()
    if (!items.some((notice) => notice.id === id && !notice.read)) return
    noteReading(id)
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
      // For the next user the phone would be told what belongs to this one.
      if (isOver()) return
      await registerPushDevice(accessToken, { token, deviceId, appVersion: buildSettings.versionName })
      if (!isOver()) set({ pushPhase: 'registered' })
    } catch (error) {
      if (!isOver()) set({ pushPhase: 'failed', pushError: errorText(error, '推送登记失败') })
    }
  },

  reset: () => set(NOTHING),
}))

// Empties the store at once: the next user's first page must show nothing of it.
useAuthStore.subscribe(({ session }, before) => {
  if (session?.user.id !== before.session?.user.id) useNotificationStore.getState().reset()
})
