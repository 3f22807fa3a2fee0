import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { ask } from '@/server/answers'
import { useAuthStore } from '@/session/authStore'
import { currentAccessToken } from '@/session/signedInUser'
import { LINYUAN, SUHE, signIn } from '../../../test/accounts'
import { devServer } from '../../../test/devServer'
import { groupOf, useChatStore } from './chatStore'
import { fetchRecentMessages, onNewMessages, sendTextMessage, setGroupMuted } from './service/chatService'

const GROUP = '@TGS#event-yadan'
const { state, moods } = devServer()
const store = useChatStore.getState
const load = (userId: string, force = false) => store().load({ userId, accessToken: currentAccessToken() ?? '', force })

beforeEach(async () => {
  moods.calm()
  await store().reset()
  state.reset()
  await signIn(LINYUAN)
})

test('a user enters the chat, reads, sends and mutes', async () => {
  const session = await load('user-linyuan')
  expect(await load('user-linyuan')).toBe(session)
  await store().connect()
  const unread = () => store().conversations[GROUP]?.unread
  expect(unread()).toBe(11)

  const heard: unknown[] = []
  const stop = onNewMessages((messages) => heard.push(...messages))
  state.chat.say({ groupId: GROUP, from: 'event-yadan-driver-1', text: '到东门了' })
  await vi.waitFor(() => expect(heard).toMatchObject([{ payload: { text: '到东门了' }, flow: 'in' }]))
  await vi.waitFor(() => expect(unread()).toBe(12))
  expect(await sendTextMessage(GROUP, '马上到')).toMatchObject({ flow: 'out', from: 'user-linyuan' })
  expect((await fetchRecentMessages(GROUP)).at(-1)).toMatchObject({ payload: { text: '马上到' } })
  await setGroupMuted(GROUP, true)
  await vi.waitFor(() => expect(store().conversations[GROUP]?.muted).toBe(true))
  stop()
})

test('the session of the user before is not stored, nor are their conversations', async () => {
  const session = moods.hold({ path: '/chat/session' })
  const late = load('user-linyuan')
  await session.arrived
  await signIn(SUHE)
  await load('user-suhe')
  session.letGo()
  expect((await late).userId).toBe('user-linyuan')
  expect(store().session.userId).toBe('user-suhe')

  const connection = moods.hold({ path: '/chat-service/phones' })
  const connecting = store().connect()
  connecting.catch(() => {})
  await connection.arrived
  const leaving = store().reset()
  expect(store()).toMatchObject({ userId: null, conversations: {}, connected: false })
  connection.letGo()
  await expect(connecting).rejects.toThrow('还没有连接消息服务。')
  await leaving
  expect(store()).toMatchObject({ userId: null, conversations: {}, connected: false })
})

test('a page that goes on for who has signed out brings nothing of theirs to anybody', async () => {
  const linyuan = { userId: 'user-linyuan', accessToken: currentAccessToken() ?? '' }
  const goOn = async () => {
    await store().load({ ...linyuan, force: true })
    await ask(groupOf(linyuan, GROUP)).catch(() => {})
  }
  await goOn()
  expect(store().details[GROUP]?.members).not.toEqual([])
  await useAuthStore.getState().logout()
  await goOn()
  expect(store()).toMatchObject({ userId: null, session: { groups: [] }, details: {} })
  await signIn(SUHE)
  const own = await load('user-suhe')
  await goOn()
  expect(store()).toMatchObject({ userId: 'user-suhe', session: own, details: {} })
})

test('why there is no chat: the network, the server, or nobody opened it', async () => {
  moods.unreachable({ path: '/chat/session' })
  await load('user-linyuan')
  expect(store()).toMatchObject({ status: 'error', error: '网络不通，联网后再试。' })
  await expect(store().connect()).rejects.toThrow('网络不通，联网后再试。')
  moods.calm()
  moods.refuse(404, { path: '/chat/session' })
  await load('user-linyuan')
  await expect(store().connect()).rejects.toThrow('群聊还没有开通')
})

test('another phone takes over: this one says so, and comes back only when it is asked to', async () => {
  await load('user-linyuan')
  await store().connect()
  state.chat.takeOver('user-linyuan')
  await vi.waitFor(() => expect(store().connected).toBe(false))
  await new Promise((resolve) => setTimeout(resolve, 50))
  expect(state.chat.isConnected('user-linyuan')).toBe(false)
  await store().connect()
  expect(state.chat.isConnected('user-linyuan')).toBe(true)
})

/** The phone's network, to be brought back by an event. */
function ownNetwork(): EventTarget {
  const network = new EventTarget()
  vi.stubGlobal('addEventListener', network.addEventListener.bind(network))
  vi.stubGlobal('removeEventListener', network.removeEventListener.bind(network))
  return network
}
afterEach(() => vi.unstubAllGlobals())

test('a chat that was closed for good is not asked for again and again', async () => {
  await load('user-linyuan')
  await store().connect()
  const network = ownNetwork()
  moods.refuse(404, { path: '/chat/session' })
  state.chat.expire('user-linyuan')
  await vi.waitFor(() => expect(store()).toMatchObject({ status: 'ready', session: { enabled: false } }))
  await new Promise((resolve) => setTimeout(resolve, 20))
  const asked = state.requestsTo('/chat/session').length
  network.dispatchEvent(new Event('online'))
  await new Promise((resolve) => setTimeout(resolve, 50))
  expect(state.requestsTo('/chat/session')).toHaveLength(asked)
})

test('a signature whose time is up is renewed by itself, as soon as there is a network', async () => {
  await load('user-linyuan')
  await store().connect()
  const network = ownNetwork()
  moods.unreachable({ path: '/chat/session', times: 1 })
  state.chat.expire('user-linyuan')
  await vi.waitFor(() => expect(store()).toMatchObject({ status: 'error', connected: false, isTakenOver: false }))
  await vi.waitFor(() => {
    network.dispatchEvent(new Event('online'))
    expect(store().connected).toBe(true)
  })
  expect(state.chat.isConnected('user-linyuan')).toBe(true)
})
