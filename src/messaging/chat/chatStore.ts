import { now } from '@/platform/clock'
import { create } from '@/platform/store'
import { keepsInMemory } from '@/platform/withoutReload'
import type { Question } from '@/server/answers'
import { errorText, NetworkRequestError } from '@/server/apiRequest'
import { CHAT_ENABLED } from '@/server/buildFlags'
import { whenKnown } from '@/server/confirmed'
import type { SignedInUser } from '@/session/authSession'
import { useAuthStore } from '@/session/authStore'
import { currentAccessToken, hasSignedOut } from '@/session/signedInUser'
import { fetchChatSession, fetchGroupDetail } from './chatApi'
import { type ChatConversation, type ChatMessage, toConversation } from './chatMessages'
import { type ChatSession, EMPTY_CHAT_SESSION, type GroupDetail, sessionExpired } from './chatRecords'
import {
  type Attempt,
  chatLogin,
  chatLogout,
  fetchConversations,
  onConversationsUpdated,
  onLoginEnded,
} from './service/chatService'

/** What the user sends to a group. Kept when the page is left: who comes back would send it a second time. */
export interface Outgoing {
  /** A message is on its way; the next one waits. */
  isSending: boolean
  /** A text that was sent without an answer, and may have arrived all the same. */
  unsure: Unsure | null
  /** Why the last message wasn't sent. */
  error: string | null
}

interface Unsure {
  /** The text as it stood in the input. */
  typed: string
  attempt: TextAttempt
}

export interface TextAttempt extends Attempt {
  text: string
  /** The number of the group's last message before this one. */
  after: number
}

interface ChatState {
  /** Whose groups these are. */
  userId: string | null
  session: ChatSession
  /** How far the fetching of the session is. */
  status: 'idle' | 'loading' | 'ready' | 'error'
  /** The server has said which groups there are. */
  isKnown: boolean
  error: string | null
  /** Whether the chat service knows this phone. */
  connected: boolean
  /** The user's other phone has the chat. Only the user brings it back: by themselves both would fight for ever. */
  isTakenOver: boolean
  /** By the group's id, as the maps below. */
  conversations: Record<string, ChatConversation>
  /** The chat service has said which groups have messages. */
  areMessagesKnown: boolean
  details: Record<string, GroupDetail>
  /** Groups as they were muted on this phone. The service tells it only of a group that has a message. */
  muted: Record<string, boolean>
  /** Groups of which the user reads the organisers alone. */
  crewOnly: Record<string, boolean>
  /** The messages of each group that was opened, oldest first. */
  messages: Record<string, ChatMessage[]>
  /** What was typed and not sent. */
  drafts: Record<string, string>
  outgoing: Record<string, Outgoing>
}

interface ChatStore extends ChatState {
  /** Gives the session to use: the new one, or after a failure the one that is held. Never fails. */
  load: (wish: { userId: string; accessToken: string; force?: boolean }) => Promise<ChatSession>
  /** Asks for the session; fails with why there is none. */
  fetchSession: (user: SignedInUser) => Promise<ChatSession>
  /** Logs in to the chat service with the session; fails with a text to show. */
  connect: () => Promise<void>
  /** The user wants the chat on this phone, whoever has it. Fails as `connect`. */
  takeBack: (user: SignedInUser) => Promise<void>
  refreshConversations: () => Promise<void>
  setDetail: (detail: GroupDetail) => void
  /** For when the service has muted a group, or lets it be heard again. */
  noteMuted: (imGroupId: string, on: boolean) => Promise<void>
  setCrewOnly: (imGroupId: string, on: boolean) => void
  setDraft: (imGroupId: string, text: string) => void
  setOutgoing: (imGroupId: string, changes: Partial<Outgoing>) => void
  reset: () => Promise<void>
}

const NOTHING: ChatState = {
  userId: null,
  session: EMPTY_CHAT_SESSION,
  status: 'idle',
  isKnown: false,
  error: null,
  connected: false,
  isTakenOver: false,
  conversations: {},
  areMessagesKnown: false,
  details: {},
  muted: {},
  crewOnly: {},
  messages: {},
  drafts: {},
  outgoing: {},
}

export const NOTHING_SENT: Outgoing = { isSending: false, unsure: null, error: null }

/** A group with its members, as every page shows it. */
export const groupOf = ({ userId, accessToken }: SignedInUser, imGroupId: string): Question<GroupDetail> => ({
  key: `chat-group ${imGroupId}`,
  whose: userId,
  load: () => fetchGroupDetail(accessToken, imGroupId),
  show: (detail) => {
    if (hasSignedOut(userId)) return
    // A group's page that a link has opened may be the first to need the chat.
    const { userId: owner, load, connect, setDetail } = useChatStore.getState()
    if (owner !== userId)
      void load({ userId, accessToken })
        .then(connect)
        .catch(() => {})
    setDetail(detail)
  },
})

/** The groups of the signed-in user's events. In memory alone. */
export const useChatStore = create<ChatStore>()((set, get) => {
  let lastFetch = 0
  let lastAnswer = 0

  function leave(userId: string | null): Promise<void> {
    const loggedOut = chatLogout()
    set({ ...NOTHING, userId })
    return loggedOut
  }

  function mergeConversations(list: unknown[]) {
    const known = list.map(toConversation).filter((conversation) => conversation !== null)
    const changes = Object.fromEntries(known.map((conversation) => [conversation.imGroupId, conversation]))
    set({ conversations: { ...get().conversations, ...changes } })
  }

  /** Fetches another session and logs in with it, as soon as the network lets it. */
  function logInAnew() {
    const { userId } = get()
    async function enter() {
      const { connected, isTakenOver, fetchSession, connect } = get()
      const accessToken = currentAccessToken()
      if (userId === null || userId !== get().userId || !accessToken || connected || isTakenOver) return null
      const { enabled } = await fetchSession({ userId, accessToken })
      // Whatever the chat service refuses may be over soon; a chat that our server has closed stays closed.
      if (enabled) await connect().catch(() => Promise.reject(new NetworkRequestError()))
      return null
    }
    whenKnown(enter, () => {}, 0)
  }

  onConversationsUpdated(mergeConversations)
  onLoginEnded((reason) => {
    set({ connected: false, isTakenOver: reason === 'taken over' })
    if (reason === 'expired') logInAnew()
  })

  return {
    ...NOTHING,

    async load({ userId, accessToken, force = false }) {
      const { status, session } = get()
      const isFresh = get().userId === userId && status === 'ready' && !sessionExpired(session, now())
      if (isFresh && !force) return session
      return get()
        .fetchSession({ userId, accessToken })
        .catch(() => (get().userId === userId ? get().session : EMPTY_CHAT_SESSION))
    },

    async fetchSession({ userId, accessToken }) {
      // A page of the user before may still go on, and the store belongs to the next one.
      if (hasSignedOut(userId)) throw new Error('已退出登录。')
      if (!CHAT_ENABLED) {
        set({ userId, session: EMPTY_CHAT_SESSION, status: 'ready', isKnown: true, error: null, connected: false })
        return EMPTY_CHAT_SESSION
      }
      if (get().userId !== userId) void leave(userId)
      lastFetch += 1
      const own = lastFetch
      // A failure stays in sight until there is an answer, however often the session is asked for.
      if (get().status !== 'error') set({ status: 'loading' })
      try {
        const fetched = await fetchChatSession(accessToken)
        // An answer counts until a later one is there, also while somebody has asked again.
        if (get().userId === userId && own > lastAnswer) {
          lastAnswer = own
          set({ session: fetched, status: 'ready', isKnown: true, error: null })
        }
        return fetched
      } catch (error) {
        if (get().userId === userId && own === lastFetch)
          set({ status: 'error', error: errorText(error, '消息加载失败，请稍后再试。') })
        throw error
      }
    },

    async connect() {
      if (!CHAT_ENABLED) throw new Error('这一版暂不提供活动群')
      const { session, userId: owner, status, error } = get()
      const { enabled, sdkAppId, userId, userSig, message } = session
      if (!enabled || sdkAppId === null || userId === null || userSig === null) {
        // Without an answer of the server nobody knows whether there is a chat.
        throw new Error((status === 'error' && error) || message || '群聊还没有开通')
      }
      try {
        await chatLogin({ sdkAppId, userId, userSig })
      } catch (refusal) {
        // The signature may be the reason, so the next try gets a new one.
        if (get().session === session) set({ session: { ...session, expiresAt: null } })
        throw refusal
      }
      if (get().userId !== owner) return
      set({ connected: true, isTakenOver: false })
      await get().refreshConversations()
    },

    async refreshConversations() {
      const { connected, userId } = get()
      if (!connected) return
      const list = await fetchConversations().catch(() => null)
      if (list === null || get().userId !== userId) return
      mergeConversations(list)
      set({ areMessagesKnown: true })
    },

    async takeBack(user) {
      await get().load(user)
      await get().connect()
    },

    setDetail: (detail) => set({ details: { ...get().details, [detail.imGroupId]: detail } }),
    async noteMuted(imGroupId, on) {
      const { userId, refreshConversations } = get()
      await refreshConversations()
      if (get().userId === userId) set({ muted: { ...get().muted, [imGroupId]: on } })
    },
    setCrewOnly: (imGroupId, on) => set({ crewOnly: { ...get().crewOnly, [imGroupId]: on } }),
    setDraft(imGroupId, text) {
      const { drafts, outgoing, setOutgoing } = get()
      const unsure = outgoing[imGroupId]?.unsure
      // Who has cleared or changed what was sent writes something else.
      if (unsure && !text.startsWith(unsure.typed)) setOutgoing(imGroupId, { unsure: { ...unsure, typed: '' } })
      set({ drafts: { ...drafts, [imGroupId]: text } })
    },
    setOutgoing(imGroupId, changes) {
      const { outgoing } = get()
      set({ outgoing: { ...outgoing, [imGroupId]: { ...(outgoing[imGroupId] ?? NOTHING_SENT), ...changes } } })
    },
    reset: () => leave(null),
  }
})

keepsInMemory('没发出的群消息', () => Object.values(useChatStore.getState().drafts).some(Boolean))

// Empties the store at once: the next user's first page must show nothing of it.
useAuthStore.subscribe(() => {
  const { userId, reset } = useChatStore.getState()
  if (hasSignedOut(userId)) void reset()
})
