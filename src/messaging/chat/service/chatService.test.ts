/*
 * Runs the chat service against a scripted library, whose client answers from the shared `service`
 * record. The service keeps its login in module variables that outlive a test, so after each test
 * there is a logout and a check that no handler is left on the client. A resolved `login` isn't
 * enough to connect: a test has to emit the ready event itself with `ready()`, unless `present`
 * says that the user is in already. `service.calls` holds the order of create, login and logout,
 * and is compared as a whole.
 */
import TencentCloudChat from '@tencentcloud/chat'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { chatLogin, chatLogout, markGroupRead, onLoginEnded, onNewMessages, sendTextMessage } from './chatService'
import { localChatLibrary } from './localChatLibrary'
import type { networkMonitor } from './networkMonitor'

/** The library as it is: one client for each app id, which keeps the handlers that nobody took off. */
const service = vi.hoisted(() => {
  const handlers: [string, (event: object) => void][] = []
  return {
    calls: [] as string[],
    plugins: {} as { 'chat-network-monitor'?: typeof networkMonitor },
    handlers,
    emit: (name: string, data?: unknown) => {
      // Runs over a copy, because the ready handler takes itself off while it runs; without the
      // copy the splice would make the loop skip the handler after it.
      for (const [event, handler] of [...handlers]) if (event === name) handler({ data })
    },
    login: vi.fn(async () => {}),
    logout: vi.fn(async () => {}),
    /** Whom the library has logged in, whether or not anybody still waits for it. */
    present: '',
    createTextMessage: vi.fn(),
    sendMessage: vi.fn(),
  }
})
vi.mock('./chatLibrary', () => {
  const client = {
    on: (event: string, handler: () => void) => service.handlers.push([event, handler]),
    off(event: string, handler: () => void) {
      const at = service.handlers.findIndex((one) => one[0] === event && one[1] === handler)
      if (at >= 0) service.handlers.splice(at, 1)
    },
    setLogLevel() {},
    registerPlugin: (plugins: object) => Object.assign(service.plugins, plugins),
    login({ userID }: { userID: string }) {
      service.calls.push(`login ${userID}`)
      return service.present ? Promise.resolve() : service.login()
    },
    logout() {
      service.calls.push('logout')
      service.present = ''
      return service.logout()
    },
    isReady: () => service.present !== '',
    getLoginUser: () => service.present,
    createTextMessage: service.createTextMessage,
    sendMessage: service.sendMessage,
  }
  const create = () => {
    service.calls.push('create')
    return client
  }
  return { loadChatLibrary: async () => ({ ...localChatLibrary, create }) }
})

const ready = () => service.emit('sdkStateReady')
const as = (userId: string) => chatLogin({ sdkAppId: 1, userId, userSig: 'sig' })
/**
 * Compares the whole list, so an extra call fails it too. With fake timers on, `vi.waitFor` moves
 * them forward itself at each check.
 */
const called = (...calls: string[]) => vi.waitFor(() => expect(service.calls).toEqual(calls))

beforeEach(() => {
  service.calls.length = 0
})
afterEach(async () => {
  vi.useRealTimers()
  await chatLogout()
  expect(service.handlers).toEqual([])
})

test('our own library has the names and values of the real one', () => {
  // The real library may have more names; those that ours has must be there with the same values.
  for (const kind of ['EVENT', 'TYPES'] as const) expect(TencentCloudChat[kind]).toMatchObject(localChatLibrary[kind])
})

test('two who ask at the same time share one login', async () => {
  const both = Promise.all([as('a'), as('a')])
  await called('create', 'login a')
  ready()
  await both
})

test('the next user waits for the old logout, but not for ever, and hears nothing of before', async () => {
  const heard = vi.fn()
  const stop = onNewMessages(heard)
  const first = as('a')
  first.catch(() => {})
  await called('create', 'login a')
  vi.useFakeTimers()
  // This logout never answers, so the next user's wait can end only by its time limit. The fake
  // clock has to be in place before `as('b')`, which starts that limit.
  service.logout.mockReturnValueOnce(new Promise(() => {}))
  const second = as('b')
  await expect(first).rejects.toThrow('还没有连接消息服务。')
  service.emit('onMessageReceived', ['for a'])
  expect(heard).not.toHaveBeenCalled()
  // The limit is 16,000 ms: at 15,900 there is no second create yet, and at 16,100 both create and
  // login have come.
  await vi.advanceTimersByTimeAsync(15_900)
  expect(service.calls).toEqual(['create', 'login a', 'logout'])
  await vi.advanceTimersByTimeAsync(200)
  expect(service.calls).toEqual(['create', 'login a', 'logout', 'create', 'login b'])
  ready()
  await second
  service.emit('onMessageReceived', ['for b'])
  // Data that is no list reaches the listeners as an empty one, which is the second call, `[[]]`,
  // in the comparison below.
  service.emit('onMessageReceived', 'no list')
  expect(heard.mock.calls).toEqual([[['for b']], [[]]])
  stop()
  stop()
})

test('a login that fails or stays silent is forgotten, and the next one begins anew', async () => {
  service.login.mockRejectedValueOnce({ code: 70001 })
  await expect(as('a')).rejects.toThrow('登录消息服务失败。')
  vi.useFakeTimers()
  const silent = as('a')
  // The expectation is attached before the clock moves, since a rejection that nobody handles yet
  // would fail the run.
  const failure = expect(silent).rejects.toThrow('连接消息服务超时，请稍后再试。')
  await vi.advanceTimersByTimeAsync(15_001)
  await failure
  await markGroupRead('g')
  await expect(sendTextMessage('g', 'x')).rejects.toThrow('还没有连接消息服务。')
})

test('a login that the service ended is told, and not made anew by itself', async () => {
  const ended = vi.fn()
  const stop = onLoginEnded(ended)
  const login = as('a')
  await called('create', 'login a')
  ready()
  await login
  service.emit('kickedOut', { type: 'multipleDevice' })
  expect(ended).toHaveBeenCalledOnce()
  await called('create', 'login a', 'logout')
  stop()
})

test('a login that succeeds after it was given up is taken as it is, and ended for the next user', async () => {
  vi.useFakeTimers()
  const slow = expect(as('a')).rejects.toThrow('连接消息服务超时，请稍后再试。')
  await vi.advanceTimersByTimeAsync(15_001)
  await slow
  // The library has let the user in after all. The next `as('a')` finds this and completes with
  // neither a login call nor a ready event.
  service.present = 'a'
  await as('a')
  await chatLogout()
  // Now the library still holds 'a' although the service has logged out and remembers no login. It
  // learns of 'a' from `getLoginUser`, hence create, then logout, then login.
  service.present = 'a'
  service.calls.length = 0
  const next = as('b')
  await called('create', 'logout', 'login b')
  ready()
  await next
})

test('a library that can send no more is logged in anew, and its words for developers are kept from the user', async () => {
  const login = as('a')
  await called('create', 'login a')
  ready()
  await login
  const notReady = Object.assign(new Error(' | createTextMessage | '), { code: 3005 })
  service.createTextMessage.mockReturnValueOnce(Promise.reject(notReady))
  const attempt = {}
  await expect(sendTextMessage('g', 'x', attempt)).rejects.toThrow('还没有连接消息服务。')
  // Stays empty because a rejected promise came in place of a message; had it been kept as one,
  // the next try would have gone to `resendMessage`.
  expect(attempt).toEqual({})
  service.createTextMessage.mockReturnValueOnce({ ID: 'm' })
  service.sendMessage.mockRejectedValueOnce(Object.assign(new Error(''), { code: 2801 }))
  await expect(sendTextMessage('g', 'x', attempt)).rejects.toThrow('网络不通，联网后再试。')
  service.createTextMessage.mockReturnValueOnce({ ID: 'm' })
  service.sendMessage.mockRejectedValueOnce(Object.assign(new Error('this member is muted'), { code: 10017 }))
  // A pattern, because `toThrow('')` would match any message. The English text is dropped, and the
  // error's own text is empty.
  await expect(sendTextMessage('g', 'x')).rejects.toThrow(/^$/)

  const ended = vi.fn()
  const stop = onLoginEnded(ended)
  service.emit('sdkStateNotReady')
  expect(ended).toHaveBeenCalledExactlyOnceWith('expired')
  stop()
})

test('each return of the network is news to the library, however often it has asked', async () => {
  const network = new EventTarget()
  vi.stubGlobal('addEventListener', network.addEventListener.bind(network))
  vi.stubGlobal('removeEventListener', network.removeEventListener.bind(network))
  const login = as('a')
  await called('create', 'login a')
  ready()
  await login
  const [before, now] = [vi.fn(), vi.fn()]
  service.plugins['chat-network-monitor']?.addEventListener(before)
  // The second listener takes the place of the first, so `before` hears nothing of the events that
  // follow.
  const stop = service.plugins['chat-network-monitor']?.addEventListener(now)
  network.dispatchEvent(new Event('online'))
  network.dispatchEvent(new Event('online'))
  stop?.()
  network.dispatchEvent(new Event('online'))
  vi.unstubAllGlobals()
  expect(before).not.toHaveBeenCalled()
  expect(now.mock.calls.map(([{ isConnected }]) => isConnected)).toEqual([true, true])
  expect(new Set(now.mock.calls.map(([{ type }]) => type)).size).toBe(2)
})
