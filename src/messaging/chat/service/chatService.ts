import { createEmitter } from '@/platform/emitter'
import { atMost } from '@/platform/patience'
import { NetworkRequestError } from '@/server/apiRequest'
import { confirmed } from '@/server/confirmed'
import { fieldsOf, listOf, numberOrNull, recordsOf, textOf, textOrNull } from '@/server/readers'
import { toConversation } from '../chatMessages'
import type { ChatClient, ChatLibrary } from './chatClient'
import { loadChatLibrary } from './chatLibrary'
import { networkMonitor } from './networkMonitor'

// The only way to the chat service: one client at a time, for one user. A group is known there by its group id, its
// conversation by the id that `conversationIdOf` gives.

export interface ChatCredentials {
  sdkAppId: number
  userId: string
  userSig: string
}

interface Login {
  userId: string
  /** Null until the library has made it. */
  client: ChatClient | null
  /** Takes the app's handlers off the client. */
  release: () => void
  /** Ends the wait for the service. */
  giveUp: (reason: Error) => void
  ready: Promise<void>
}

const LOGIN_TIMEOUT_MS = 15_000
/** How long a login waits for the one before it to end. The library ends that a moment earlier, answered or not. */
const LOGOUT_PATIENCE_MS = 16_000
const NO_LOGS = 4

const NOT_CONNECTED = '还没有连接消息服务。'

let library: ChatLibrary | null = null
let current: Login | null = null
/** The last login that reached the library, until its logout: also after it was given up here it may still succeed. */
let last: Login | null = null
/** The last logout. The library gives the same client out again, so the next login waits for it. */
let leaving: Promise<unknown> = Promise.resolve()

/** Another phone took the chat over, or the login has ended by itself: the signature's time was up, for one. */
type EndReason = 'taken over' | 'expired'

/** The number of the last message, by conversation. */
const lastNumbers = new Map<string, number>()

function noteLast(conversations: unknown): void {
  for (const { conversationID, lastMessage } of recordsOf(conversations)) {
    lastNumbers.set(textOf(conversationID), numberOrNull(fieldsOf(lastMessage).lastSequence) ?? 0)
  }
}

// Listeners stay through logins and logouts.
const newMessages = createEmitter<unknown[]>()
const conversationUpdates = createEmitter<unknown[]>()
const returns = createEmitter<void>()
const ends = createEmitter<EndReason>()

/** Messages of all conversations, as the service sends them. */
export const onNewMessages = newMessages.subscribe
export const onConversationsUpdated = conversationUpdates.subscribe
/** The service is there, or there again; messages may have been missed meanwhile. */
export const onServiceReturn = returns.subscribe
/** The service ended the login. */
export const onLoginEnded = ends.subscribe

onConversationsUpdated(noteLast)

export const conversationIdOf = (imGroupId: string): string => `GROUP${imGroupId}`

/** The service wasn't reached, or a login that was given up is still on its way. */
const NOT_REACHED: unknown[] = [2025, 2800, 2801, 2805]
/** The library is between two logins. */
const NOT_READY: unknown[] = [2024, 2999, 3000, 3001, 3002, 3003, 3004, 3005, 3006]

const CHINESE = /[\u4e00-\u9fff]/

/** The service's failures carry a text but are not always errors. An English text is left out: the caller has words. */
function failureOf(thrown: unknown, fallback: string): Error {
  const { code, message } = fieldsOf(thrown)
  if (NOT_REACHED.includes(code)) return new NetworkRequestError()
  if (NOT_READY.includes(code)) return new Error(NOT_CONNECTED)
  const text = textOrNull(message) ?? fallback
  if (!CHINESE.test(text)) return new Error('', { cause: thrown })
  return thrown instanceof Error ? thrown : new Error(text, { cause: thrown })
}

/** Completes when the service is ready. Everybody who asks for the same user shares one login. */
export function chatLogin(credentials: ChatCredentials): Promise<void> {
  if (current?.userId === credentials.userId) return current.ready
  if (last?.userId !== credentials.userId) void chatLogout()
  const none = () => {}
  const login: Login = {
    userId: credentials.userId,
    client: null,
    release: none,
    giveUp: none,
    ready: Promise.resolve(),
  }
  current = login
  login.ready = new Promise<void>((resolve, reject) => {
    login.giveUp = reject
    connect(login, credentials).then(resolve, reject)
  }).catch((error) => {
    if (current === login) letGo()
    throw error
  })
  return login.ready
}

async function connect(login: Login, { sdkAppId, userId, userSig }: ChatCredentials): Promise<void> {
  library ??= await loadChatLibrary()
  await leaving
  if (current !== login) return
  const { EVENT, TYPES } = library
  const client = library.create({ SDKAppID: sdkAppId })
  client.setLogLevel(NO_LOGS)
  client.registerPlugin({ 'chat-network-monitor': networkMonitor })
  // The logout before may take even longer. Until its end the library takes no other login, and doesn't say so.
  const present = client.getLoginUser()
  if (present && present !== userId) {
    await atMost(LOGOUT_PATIENCE_MS, logOut(client))
    if (current !== login) return
  }
  login.client = client
  last = login

  const forwardTo = (lists: typeof newMessages) => (event: unknown) => lists.emit(listOf(fieldsOf(event).data))
  const detailOf = (event: unknown) => fieldsOf(fieldsOf(event).data)
  await new Promise<void>((resolve, reject) => {
    const timer = setTimeout(() => reject(new NetworkRequestError('连接消息服务超时，请稍后再试。')), LOGIN_TIMEOUT_MS)
    let isReady = false
    const becomeReady = () => {
      isReady = true
      clearTimeout(timer)
      client.off(EVENT.SDK_READY, becomeReady)
      resolve()
      returns.emit()
    }
    const handlers: [string, (event: unknown) => void][] = [
      [EVENT.SDK_READY, becomeReady],
      // Before that it may be the answer to an earlier logout.
      [EVENT.SDK_NOT_READY, () => isReady && end(login, 'expired')],
      [EVENT.MESSAGE_RECEIVED, forwardTo(newMessages)],
      [EVENT.CONVERSATION_LIST_UPDATED, forwardTo(conversationUpdates)],
      [
        EVENT.KICKED_OUT,
        (event) => end(login, detailOf(event).type === TYPES.KICKED_OUT_USERSIG_EXPIRED ? 'expired' : 'taken over'),
      ],
      [EVENT.NET_STATE_CHANGE, (event) => detailOf(event).state === TYPES.NET_STATE_CONNECTED && returns.emit()],
    ]
    for (const [event, handler] of handlers) client.on(event, handler)
    login.release = () => {
      clearTimeout(timer)
      for (const [event, handler] of handlers) client.off(event, handler)
    }
    // On a slow network a login succeeds after it was given up.
    if (client.isReady() && present === userId) becomeReady()
    else client.login({ userID: userId, userSig }).catch((error) => reject(failureOf(error, '登录消息服务失败。')))
  })
}

/** Never fails. */
async function logOut(client: ChatClient): Promise<void> {
  try {
    await client.logout()
  } catch {
    // Nobody is logged in yet. A login on its way would still take the chat away from the user's other phone.
    await client.destroy().catch(() => {})
  }
}

function end(login: Login, reason: EndReason): void {
  if (current !== login) return
  void chatLogout()
  ends.emit(reason)
}

function letGo(): void {
  const login = current
  current = null
  login?.release()
  login?.giveUp(new Error(NOT_CONNECTED))
}

/** Lets go of the login at once. Resolves with the service's answer, and never fails. */
export async function chatLogout(): Promise<void> {
  letGo()
  const client = last?.client
  last = null
  if (!client) return
  const done = logOut(client)
  leaving = Promise.all([leaving, atMost(LOGOUT_PATIENCE_MS, done)])
  await done
}

/** The client of a login that is ready, with the library that made it. */
async function readyClient(): Promise<{ client: ChatClient; library: ChatLibrary }> {
  const login = current
  if (!login) throw new Error(NOT_CONNECTED)
  await login.ready
  if (!login.client || !library || current !== login) throw new Error(NOT_CONNECTED)
  return { client: login.client, library }
}

async function orFailure<T>(answer: Promise<T>): Promise<T> {
  try {
    return await answer
  } catch (error) {
    throw failureOf(error, '消息服务没有回应，请稍后再试。')
  }
}

const dataOf = async (answer: Promise<unknown>): Promise<Record<string, unknown>> =>
  fieldsOf(fieldsOf(await orFailure(answer)).data)

export interface MessagePage {
  /** Oldest first. */
  messages: unknown[]
  /** Stands for the page before this one; null when there is none. */
  before: string | null
}

/** After a silence with more messages than these the library leaves a hole, and goes on with what it held before. */
const MOST_MISSED = 300

function hasHole(messages: unknown[], last: number): boolean {
  const numbers = [...messages.map((message) => numberOrNull(fieldsOf(message).sequence) ?? 0), last].filter(Boolean)
  return numbers.some((number, at) => number - (numbers[at - 1] ?? number) >= MOST_MISSED)
}

/** The newest page of a group, or the one that `before` stands for. */
export async function fetchMessagePage(imGroupId: string, before: string | null = null): Promise<MessagePage> {
  const { client } = await readyClient()
  const conversationID = conversationIdOf(imGroupId)
  const page = { conversationID, ...(before && { nextReqMessageID: before }) }
  const { messageList, nextReqMessageID, isCompleted } = await dataOf(client.getMessageList(page))
  const messages = listOf(messageList)
  const sequence = lastNumbers.get(conversationID) ?? 0
  if (before === null && hasHole(messages, sequence)) {
    const newest = await dataOf(client.getMessageListHopping({ conversationID, sequence, direction: 0 }))
    return { messages: listOf(newest.messageList), before: null }
  }
  return { messages, before: (isCompleted !== true && textOf(nextReqMessageID)) || null }
}

/** The newest page of a group, oldest first. */
export const fetchRecentMessages = async (imGroupId: string): Promise<unknown[]> =>
  (await fetchMessagePage(imGroupId)).messages

/** A text on its way. The service has it under the same id, whatever becomes of the answer. */
export interface Attempt {
  /** Set from the moment the message leaves. */
  message?: ReturnType<ChatClient['createTextMessage']>
}

/**
 * Gives the message as the service has taken it. After a failure give the same attempt again: should the first one arrive
 * after all, the service drops the second.
 */
export async function sendTextMessage(imGroupId: string, text: string, attempt: Attempt = {}): Promise<unknown> {
  const { client, library } = await readyClient()
  if (attempt.message) return (await dataOf(client.resendMessage(attempt.message))).message
  const { CONV_GROUP } = library.TYPES
  const message = client.createTextMessage({ to: imGroupId, conversationType: CONV_GROUP, payload: { text } })
  // In place of the message, from a library that can't send now.
  if (message instanceof Promise) await orFailure(message)
  attempt.message = message
  return (await dataOf(client.sendMessage(message))).message
}

export async function fetchConversations(): Promise<unknown[]> {
  const { client } = await readyClient()
  const { conversationList } = await dataOf(client.getConversationList())
  noteLast(conversationList)
  return listOf(conversationList)
}

/** Never fails. */
export async function markGroupRead(imGroupId: string): Promise<void> {
  try {
    const { client } = await readyClient()
    await client.setMessageRead({ conversationID: conversationIdOf(imGroupId) })
  } catch {
    // The next mark covers these messages as well.
  }
}

/** A muted group's messages arrive without a notice. */
export async function setGroupMuted(imGroupId: string, muted: boolean): Promise<void> {
  const { client, library } = await readyClient()
  const { MSG_REMIND_ACPT_NOT_NOTE, MSG_REMIND_ACPT_AND_NOTE } = library.TYPES
  const messageRemindType = muted ? MSG_REMIND_ACPT_NOT_NOTE : MSG_REMIND_ACPT_AND_NOTE
  await confirmed(
    () => dataOf(client.setMessageRemindType({ groupID: imGroupId, messageRemindType })),
    async () => {
      const conversations = (await fetchConversations()).map(toConversation)
      return conversations.some((one) => one?.imGroupId === imGroupId && one.muted === muted) ? {} : null
    },
  )
}
