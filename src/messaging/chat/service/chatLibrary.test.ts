/*
 * Runs chatService with the real chat library against a socket that answers from a small table, on
 * fake time. A test sets in the shared service object how slow the answers are and how many
 * messages there are, then lets time pass with after() and looks at what has become of the work.
 * The library keeps its state from test to test, so each one ends with a logout.
 */
import TencentCloudChat from '@tencentcloud/chat'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { fieldsOf } from '@/server/readers'
import { chatLogin, chatLogout, fetchConversations, fetchRecentMessages, onLoginEnded } from './chatService'

// The library itself, with a service of our own at the other end of its socket: what we take for granted of it on a
// slow network.

vi.mock('./chatLibrary', () => ({ loadChatLibrary: async () => TencentCloudChat }))

/**
 * Hoisted, because the socket below uses it and is put in place before the imports run.
 */
const service = vi.hoisted(() => ({
  /** How long it takes for an answer, in ms; nothing for all others. */
  takes: {} as Record<string, number>,
  /** How long it takes until it is reached, in ms. */
  opensAfter: 0,
  /** What it was asked. */
  asked: [] as string[],
  /** So many messages were said in the only group. */
  said: 0,
  // Each new socket puts its own way of breaking off here, so this hits the latest one.
  hangUp: () => {},
}))

vi.hoisted(() => {
  const message = (number: number) => ({
    MsgSeq: number,
    MsgTimeStamp: number,
    ToGroupId: 'g',
    From_Account: 'c',
    MsgBody: [{ MsgType: 'TIMTextElem', MsgContent: { Text: '到了' } }],
  })
  const answers: Record<string, (asked: { ReqMsgSeq?: number }) => object> = {
    wslogin: () => ({ A2Key: 'key', TinyId: '1', HelloInterval: 120, TimeStamp: Date.now() / 1000 }),
    page_get: () => ({ SessionItem: [{ Type: 2, ToAccount: 'g', ...message(service.said) }] }),
    // Twenty messages, newest first: asked for 440 when 440 were said, it gives 440 down to 421.
    group_msg_get: ({ ReqMsgSeq: last = 0 }) => ({
      RspMsgList: Array.from({ length: 20 }, (_, at) => message(Math.min(last, service.said) - at)),
    }),
  }

  class Socket {
    // The library takes them off again.
    onopen: (() => void) | null = null
    onclose: ((event: object) => void) | null = null
    onmessage: ((event: object) => void) | null = null

    constructor() {
      setTimeout(() => this.onopen?.(), service.opensAfter)
      service.hangUp = () => this.onclose?.({ code: 1006 })
    }

    send(data: Uint8Array) {
      const { head, body } = JSON.parse(new TextDecoder().decode(data))
      const command = head.servcmd.split('.').at(-1)
      service.asked.push(command)
      // A command without an entry in the table still gets a plain success.
      const found = { ErrorCode: 0, CompleteFlag: 1, StartIndex: 0, ...answers[command]?.(body) }
      const answer = new TextEncoder().encode(JSON.stringify({ head, body: found }))
      // The delay is read when the question comes, so a later change of takes does not hurry an
      // answer already on its way.
      setTimeout(() => this.onmessage?.({ data: answer.buffer }), service.takes[command] ?? 0)
    }

    close() {}
  }
  // Requests get no answer at all, so everything has to go through the socket.
  class NoRequest {
    open() {}
    setRequestHeader() {}
    send() {}
    abort() {}
  }
  // As on a phone.
  Object.assign(globalThis, { WebSocket: Socket, XMLHttpRequest: NoRequest, nativeModuleProxy: {} })
})

const as = (userId: string, sdkAppId = 1) => chatLogin({ sdkAppId, userId, userSig: 'signature' })

/** What has become of something by then. */
async function after(ms: number, work: Promise<unknown>): Promise<string> {
  let outcome = 'still waiting'
  work.then(
    () => {
      outcome = 'done'
    },
    ({ message }) => {
      outcome = message
    },
  )
  // Only the fake clock moves. Work that needs longer than ms is reported as still waiting and
  // goes on.
  await vi.advanceTimersByTimeAsync(ms)
  return outcome
}

beforeEach(() => void vi.useFakeTimers())
afterEach(async () => {
  Object.assign(service, { takes: {}, opensAfter: 0, asked: [] })
  // The delays are cleared first, and the logout runs on fake time, before the real clock is back.
  await after(20_000, chatLogout())
  vi.useRealTimers()
})

test('a login that was given up counts as soon as it is there; the next user comes after a slow logout, and stays', async () => {
  const ended = vi.fn()
  onLoginEnded(ended)
  service.takes.wslogin = 18_000
  // The wait is given up before the answer comes at 18 seconds. By 20 it is there, so the second
  // try needs no new wait.
  expect(await after(20_000, as('a'))).toBe('连接消息服务超时，请稍后再试。')
  expect(await after(100, as('a'))).toBe('done')

  Object.assign(service.takes, { wslogin: 0, wslogout: 8000 })
  void chatLogout()
  // The logout takes 8 of these 9 seconds, and the login of b has to wait for it.
  expect(await after(9000, as('b'))).toBe('done')
  expect(await after(20_000, fetchConversations())).toBe('done')
  expect(ended).not.toHaveBeenCalled()
})

test('after hours away from a busy group its newest messages come, not the last ones from before', async () => {
  service.said = 40
  expect(await after(2000, as('a'))).toBe('done')
  const newest = async () => {
    const page = fetchRecentMessages('g')
    await after(100, page)
    return fieldsOf((await page).at(-1)).sequence
  }
  expect(await newest()).toBe(40)
  service.said = 440
  // The line breaks after 400 more messages, so the library has to learn the new last number once
  // it is connected again.
  service.hangUp()
  await vi.advanceTimersByTimeAsync(5000)
  expect(await newest()).toBe(440)
})

test('who signs out during a slow login is not logged in later, and the next user comes at once', async () => {
  service.opensAfter = 8000
  await after(3000, as('a', 2))
  await after(20_000, chatLogout())
  // The socket opened at 8 seconds, well after the logout began, and even then no login was asked
  // for.
  expect(service.asked).not.toContain('wslogin')

  Object.assign(service, { opensAfter: 0, takes: { wslogin: 8000 } })
  await after(3000, as('a', 2))
  void chatLogout()
  // The login of a was asked under the old delay and is still open; b must not have to wait for
  // it.
  service.takes = {}
  expect(await after(100, as('b', 2))).toBe('done')
  expect(await after(20_000, fetchConversations())).toBe('done')
})

test('who signs out after a login was given up is not logged in later either', async () => {
  service.opensAfter = 18_000
  expect(await after(16_000, as('a', 3))).toBe('连接消息服务超时，请稍后再试。')
  // The socket opens at 18 seconds, during this logout, when the login has long been given up.
  await after(20_000, chatLogout())
  expect(service.asked).not.toContain('wslogin')
})
