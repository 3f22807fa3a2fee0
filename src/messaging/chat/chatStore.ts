import { create } from 'zustand'
import { now } from '@/platform/clock'
import type { Question } from '@/server/answers'
import { errorText } from '@/server/apiRequest'
import { CHAT_ENABLED } from '@/server/buildFlags'
import type { SignedInUser } from '@/session/authSession'
import { fetchChatSession, fetchGroupDetail } from './chatApi'
import { type ChatConversation, toConversation } from './chatMessages'
import { type ChatSession, EMPTY_CHAT_SESSION, type GroupDetail, sessionExpired } from './chatRecords'
import { chatLogin, chatLogout, fetchConversations, onConversationsUpdated, onLoginEnded } from './service/chatService'

/** What the user sends to a group. It outlives the page, or whoever comes back would send it twice. */
interface Outgoing {
  /** A message is on its way; the next one waits. */
  isSending: boolean
  /** What was sent without an answer: it may have arrived all the same. */
  unsure: { typed: string; text: string; known: Set<string> } | null
}

interface ChatState {
  /** Whose all of this is. */
  userId: string | null
  session: ChatSession
  /** Of fetching the session. */
  status: 'idle' | 'loading' | 'ready' | 'error'
  error: string | null
  /** Whether the chat service knows this phone. */
  connected: boolean
  /** The service ended the login, most likely for another phone: only the user's wish makes it anew. */
  isTakenOver: boolean
  /** By the group's id, as the maps below. */
  conversations: Record<string, ChatConversation>
  details: Record<string, GroupDetail>
  /** Groups of which the user reads the organisers alone. */
  crewOnly: Record<string, boolean>
  /** What was typed and not sent. */
  drafts: Record<string, string>
  outgoing: Record<string, Outgoing>
}

interface ChatStore extends ChatState {
  /** Gives the session to use: the new one, or after a failure the one that is held. Never fails. */
  load: (wish: { userId: string; accessToken: string; force?: boolean }) => Promise<ChatSession>
  /** Asks for the session; fails with why there is none. */
  bringIn: (user: SignedInUser) => Promise<ChatSession>
  /** Logs in to the chat service with the session; fails with a text to show. */
  connect: () => Promise<void>
  refreshConversations: () => Promise<void>
  setDetail: (detail: GroupDetail) => void
  setCrewOnly: (imGroupId: string, on: boolean) => void
  setDraft: (imGroupId: string, text: string) => void
  setOutgoing: (imGroupId: string, changes: Partial<Outgoing>) => void
  reset: () => Promise<void>
}

const NOTHING: ChatState = {
  userId: null,
  session: EMPTY_CHAT_SESSION,
  status: 'idle',
  error: null,
  connected: false,
  isTakenOver: false,
  conversations: {},
  details: {},
  crewOnly: {},
  drafts: {},
  outgoing: {},
}

export const NOTHING_SENT: Outgoing = { isSending: false, unsure: null }

/** A group with its members, as every page shows it. */
export const groupOf = ({ userId, accessToken }: SignedInUser, imGroupId: string): Question<GroupDetail> => ({
  key: `chat-group ${imGroupId} ${userId}`,
  load: () => fetchGroupDetail(accessToken, imGroupId),
  show: (detail) => {
    // Opened by a link, its page may be the first to need the chat.
    const { userId: owner, load, setDetail } = useChatStore.getState()
    if (owner !== userId) void load({ userId, accessToken })
    setDetail(detail)
  },
})

/** The groups of the signed-in user's events. In memory alone. */
export const useChatStore = create<ChatStore>()((set, get) => {
  let stopListening: (() => void) | null = null
  let lastFetch = 0
  let lastAnswer = 0

  function leave(userId: string | null): Promise<void> {
    stopListening?.()
    stopListening = null
    const loggedOut = chatLogout()
    set({ ...NOTHING, userId })
    return loggedOut
  }

  function mergeConversations(list: unknown[]) {
    const known = list.map(toConversation).filter((conversation) => conversation !== null)
    const changes = Object.fromEntries(known.map((conversation) => [conversation.imGroupId, conversation]))
    set({ conversations: { ...get().conversations, ...changes } })
  }

  function listen() {
    stopListening?.()
    const stops = [
      onConversationsUpdated(mergeConversations),
      onLoginEnded(() => set({ connected: false, isTakenOver: true })),
    ]
    stopListening = () => {
      for (const stop of stops) stop()
    }
  }

  return {
    ...NOTHING,

    async load({ userId, accessToken, force = false }) {
      const { status, session } = get()
      const isFresh = get().userId === userId && status === 'ready' && !sessionExpired(session, now())
      if (isFresh && !force) return session
      return get()
        .bringIn({ userId, accessToken })
        .catch(() => (get().userId === userId ? get().session : EMPTY_CHAT_SESSION))
    },

    async bringIn({ userId, accessToken }) {
      if (!CHAT_ENABLED) {
        set({ userId, session: EMPTY_CHAT_SESSION, status: 'ready', error: null, connected: false })
        return EMPTY_CHAT_SESSION
      }
      if (get().userId !== userId) void leave(userId)
      lastFetch += 1
      const own = lastFetch
      set({ status: 'loading', error: null })
      try {
        const fetched = await fetchChatSession(accessToken)
        // Whoever asked goes on with what stands here, also while somebody else has asked again.
        if (get().userId === userId && own > lastAnswer) {
          lastAnswer = own
          set({ session: fetched, status: 'ready' })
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
      await chatLogin({ sdkAppId, userId, userSig })
      if (get().userId !== owner) return
      set({ connected: true, isTakenOver: false })
      listen()
      await get().refreshConversations()
    },

    async refreshConversations() {
      const { connected, userId } = get()
      if (!connected) return
      const list = await fetchConversations().catch(() => [])
      if (get().userId === userId) mergeConversations(list)
    },

    setDetail: (detail) => set({ details: { ...get().details, [detail.imGroupId]: detail } }),
    setCrewOnly: (imGroupId, on) => set({ crewOnly: { ...get().crewOnly, [imGroupId]: on } }),
    setDraft: (imGroupId, text) => set({ drafts: { ...get().drafts, [imGroupId]: text } }),
    setOutgoing(imGroupId, changes) {
      const { outgoing } = get()
      set({ outgoing: { ...outgoing, [imGroupId]: { ...(outgoing[imGroupId] ?? NOTHING_SENT), ...changes } } })
    },
    reset: () => leave(null),
  }
})
