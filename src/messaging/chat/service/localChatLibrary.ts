/*
 * Keeps one client per app number and turns a repeated request for news into the library's events.
 * Login gets a phone from the server, stores it and starts the loop in `listen`, which moves its
 * cursor on with the answers and emits what came. The `phone` field is the state that the rest
 * hangs on: null means that nobody is logged in, and a loop stops once the field no longer holds
 * its own phone. Messages that couldn't be sent are kept here and join the newest page of their
 * conversation. Handlers outlive a logout.
 */
import { now } from '@/platform/clock'
import { apiRequest } from '@/server/apiRequest'
import { sentAgain } from '@/server/confirmed'
import { type Fields, fieldsOf, listOf, recordsOf, textOrNull } from '@/server/readers'
import type { ChatClient, ChatLibrary } from './chatClient'
import type { networkMonitor } from './networkMonitor'

// Stands in for the chat service's client library in development builds, and talks to the local server's own chat.
// Like the library it has events, the same client again for the same app, and a connection that comes back by itself.

const BASE = '/api/chat-service'
/** The server answers within twenty seconds, with or without news. */
const NEWS_TIMEOUT_MS = 30_000
const TRY_AGAIN_MS = 1500

const EVENT = {
  SDK_READY: 'sdkStateReady',
  SDK_NOT_READY: 'sdkStateNotReady',
  MESSAGE_RECEIVED: 'onMessageReceived',
  CONVERSATION_LIST_UPDATED: 'onConversationListUpdated',
  KICKED_OUT: 'kickedOut',
  NET_STATE_CHANGE: 'netStateChange',
}

const TYPES = {
  CONV_GROUP: 'GROUP',
  MSG_REMIND_ACPT_AND_NOTE: 'AcceptAndNotify',
  MSG_REMIND_ACPT_NOT_NOTE: 'AcceptNotNotify',
  NET_STATE_CONNECTED: 'connected',
  NET_STATE_DISCONNECTED: 'disconnected',
  KICKED_OUT_MULT_DEVICE: 'multipleDevice',
  KICKED_OUT_USERSIG_EXPIRED: 'userSigExpired',
}

async function ask(method: 'GET' | 'POST' | 'DELETE', path: string, body?: object): Promise<unknown> {
  const { ok, detail, json, status } = await apiRequest(BASE + path, { method, body, timeoutMs: NEWS_TIMEOUT_MS })
  // The status goes along as `code`, which `failureOf` in chatService.ts reads next to the
  // message. A 403 is in neither of its lists, so a Chinese text reaches the user unchanged.
  if (!ok) throw Object.assign(new Error(detail ?? '消息服务出错了。'), { code: status })
  return json
}

async function endPhone(phone: string): Promise<void> {
  await ask('DELETE', `/phones?phone=${phone}`)
}

const groupOf = (conversationId: string) => conversationId.replace(/^GROUP/, '')

/**
 * The compiler checks only the members picked here against `ChatClient`; the message and
 * conversation methods go out through the cast at the end, unchecked.
 */
class LocalChatClient
  implements
    Pick<
      ChatClient,
      'login' | 'logout' | 'destroy' | 'isReady' | 'getLoginUser' | 'on' | 'off' | 'setLogLevel' | 'registerPlugin'
    >
{
  private readonly handlers = new Map<string, Set<(event: object) => void>>()
  private phone: string | null = null
  private userId = ''
  private sent = 0
  /** Messages that weren't sent. The library lists them with the others, until they are sent again. */
  private readonly failed = new Map<unknown, Fields & { conversationID: string }>()
  private monitor: typeof networkMonitor | null = null

  constructor(private readonly app: number) {}

  on(event: string, handler: (event: object) => void): void {
    this.handlers.set(event, (this.handlers.get(event) ?? new Set()).add(handler))
  }

  off(event: string, handler: (event: object) => void): void {
    this.handlers.get(event)?.delete(handler)
  }

  setLogLevel(): void {}

  registerPlugin(plugins: { 'chat-network-monitor'?: typeof networkMonitor }): void {
    this.monitor = plugins['chat-network-monitor'] ?? null
  }

  private emit(name: string, data?: unknown): void {
    // A copy, so that a handler added meanwhile waits for the next event and one taken off
    // meanwhile still runs for this one.
    for (const handler of [...(this.handlers.get(name) ?? [])]) handler({ name, data })
  }

  isReady = () => this.phone !== null
  getLoginUser = () => (this.phone === null ? '' : this.userId)

  async login({ userID, userSig }: { userID: string; userSig: string }): Promise<void> {
    // The library doesn't look who is logged in.
    if (this.phone !== null) return
    const phones = () => ask('POST', '/phones', { app: this.app, user: userID, signature: userSig })
    const answer = fieldsOf(await sentAgain(phones))
    const phone = String(answer.phone)
    // `destroy` took this client out while the request was under way: the new phone is given back
    // at once, and no ready event comes.
    if (clients.get(this.app) !== this) return endPhone(phone)
    this.phone = phone
    this.userId = userID
    // Runs on by itself until the login ends. The phone has to be stored before, since the loop
    // compares it at once and would otherwise stop without a request.
    void this.listen(phone, String(answer.cursor))
    this.emit(EVENT.SDK_READY)
  }

  async logout(): Promise<void> {
    const { phone } = this
    if (phone === null) throw new Error('Nobody is logged in.')
    // Cleared before the request, so the loop ends and `isReady` is false even when the server
    // doesn't answer.
    this.phone = null
    this.failed.clear()
    await endPhone(phone)
  }

  /** Also ends a login that is on its way. */
  async destroy(): Promise<void> {
    clients.delete(this.app)
  }

  private async listen(phone: string, since: string): Promise<void> {
    let after = since
    let isConnected = true
    const note = (connected: boolean) => {
      if (connected === isConnected) return
      isConnected = connected
      this.emit(EVENT.NET_STATE_CHANGE, {
        state: connected ? TYPES.NET_STATE_CONNECTED : TYPES.NET_STATE_DISCONNECTED,
      })
    }
    while (this.phone === phone) {
      try {
        const news = fieldsOf(await ask('GET', `/news?phone=${phone}&after=${after}`))
        if (this.phone !== phone) return
        if (news.ended) {
          // Cleared before the event, so the logout that chatService makes in answer fails without
          // a request and goes on to `destroy`.
          this.phone = null
          const { KICKED_OUT_USERSIG_EXPIRED, KICKED_OUT_MULT_DEVICE } = TYPES
          this.emit(EVENT.KICKED_OUT, {
            type: news.ended === 'expired' ? KICKED_OUT_USERSIG_EXPIRED : KICKED_OUT_MULT_DEVICE,
          })
          return
        }
        // Moved on before the handlers run: should one throw, the catch below takes it for a lost
        // connection, and the same news isn't asked for again.
        after = textOrNull(news.cursor) ?? after
        // After a dead spot the user's own come as well.
        const missed = recordsOf(news.messages).filter(({ from }) => !isConnected || from !== this.userId)
        if (missed.length > 0) this.emit(EVENT.MESSAGE_RECEIVED, missed.map(this.message))
        this.emit(EVENT.CONVERSATION_LIST_UPDATED, recordsOf(news.conversations).map(this.conversation))
        // Comes last, because the filter above still needs the old state: after a gap it lets the
        // user's own messages through.
        note(true)
      } catch {
        note(false)
        await this.networkOrPause()
      }
    }
  }

  private networkOrPause(): Promise<void> {
    return new Promise((resolve) => {
      // Whichever comes first, timer or network, ends the other. It reads both constants below, so
      // neither may call it before they are set.
      const go = () => {
        clearTimeout(timer)
        stop?.()
        resolve()
      }
      const timer = setTimeout(go, TRY_AGAIN_MS)
      const stop = this.monitor?.addEventListener(go)
    })
  }

  /**
   * An arrow field, because `map` gets it without its object and `flow` needs `this`.
   */
  private readonly message = ({ id, groupId, from, nick, text, time, sequence }: Fields) => ({
    ID: id,
    type: 'TIMTextElem',
    payload: { text },
    conversationID: `GROUP${groupId}`,
    conversationType: TYPES.CONV_GROUP,
    from,
    nick,
    flow: from === this.userId ? 'out' : 'in',
    time,
    sequence,
    status: 'success',
  })

  private readonly conversation = ({ groupId, unread, muted, last }: Fields) => {
    const { time, ...message } = this.message(fieldsOf(last))
    return {
      conversationID: `GROUP${groupId}`,
      type: TYPES.CONV_GROUP,
      unreadCount: unread,
      messageRemindType: muted ? TYPES.MSG_REMIND_ACPT_NOT_NOTE : TYPES.MSG_REMIND_ACPT_AND_NOTE,
      lastMessage: { ...message, lastTime: time, messageForShow: message.payload.text },
    }
  }

  private path(kind: string, groupId: string): string {
    if (!this.phone) throw new Error('消息服务已断开。')
    return `/${kind}/${encodeURIComponent(groupId)}?phone=${this.phone}`
  }

  createTextMessage({ to, payload }: { to: string; payload: { text: string } }) {
    this.sent += 1
    return { ID: `${this.userId}-${this.phone}-${this.sent}`, to, payload, status: 'unSend' }
  }

  async sendMessage({ ID, to, payload }: ReturnType<LocalChatClient['createTextMessage']>) {
    try {
      const taken = await ask('POST', this.path('messages', to), { id: ID, text: payload.text })
      this.failed.delete(ID)
      return { data: { message: this.message(fieldsOf(taken)) } }
    } catch (failure) {
      const time = Math.floor(now() / 1000)
      // Sequence 0 because the server gave it no number; `hasHole` in chatService.ts leaves zeros
      // out.
      const own = this.message({ id: ID, groupId: to, from: this.userId, text: payload.text, time, sequence: 0 })
      this.failed.set(ID, { ...own, status: 'fail' })
      throw failure
    }
  }

  resendMessage = this.sendMessage

  async getMessageList({
    conversationID,
    nextReqMessageID = '',
  }: {
    conversationID: string
    nextReqMessageID?: string
  }) {
    const page = `${this.path('messages', groupOf(conversationID))}&before=${nextReqMessageID}`
    const messages = recordsOf(await ask('GET', page))
    // A page whose oldest message is number 41 has more before it and hands out '41'; one that
    // starts at 1, or is empty, is the last.
    const first = Number(messages[0]?.sequence ?? 1)
    const isCompleted = first === 1
    // The server has these after all, though their sending seemed to fail; without this the newest
    // page would list them twice.
    for (const { id } of messages) this.failed.delete(id)
    const failed = nextReqMessageID ? [] : [...this.failed.values()]
    return {
      data: {
        messageList: [
          ...messages.map(this.message),
          ...failed.filter((message) => message.conversationID === conversationID),
        ],
        isCompleted,
        nextReqMessageID: isCompleted ? '' : String(first),
      },
    }
  }

  async getConversationList() {
    const conversations = listOf(await ask('GET', `/conversations?phone=${this.phone}`))
    return { data: { conversationList: conversations.map(fieldsOf).map(this.conversation) } }
  }

  async setMessageRead({ conversationID }: { conversationID: string }) {
    await ask('POST', this.path('read', groupOf(conversationID)))
  }

  async setMessageRemindType({ groupID, messageRemindType }: { groupID: string; messageRemindType: string }) {
    const muted = messageRemindType === TYPES.MSG_REMIND_ACPT_NOT_NOTE
    await ask('POST', this.path('muted', groupID), { muted })
  }
}

const clients = new Map<number, LocalChatClient>()

export const localChatLibrary = {
  EVENT,
  TYPES,
  create({ SDKAppID }: { SDKAppID: number }) {
    const client = clients.get(SDKAppID) ?? new LocalChatClient(SDKAppID)
    clients.set(SDKAppID, client)
    return client
  },
} as unknown as ChatLibrary
