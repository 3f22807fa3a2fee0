import TencentCloudChat from '@tencentcloud/chat'
import { afterEach, expect, test, vi } from 'vitest'
import { chatLogin, chatLogout, fetchConversations, onLoginEnded } from './chatService'

// The library itself, with a service of our own at the other end of its socket: what we take for granted of it on a
// slow network.

vi.mock('./chatLibrary', () => ({ loadChatLibrary: async () => TencentCloudChat }))

/** How long the service takes for an answer, in ms; nothing for all others. */
const takes = vi.hoisted((): Record<string, number> => ({}))

vi.hoisted(() => {
  class Socket {
    onopen = () => {}
    onmessage = (_event: { data: ArrayBufferLike }) => {}

    constructor() {
      setTimeout(() => this.onopen())
    }

    send(data: Uint8Array) {
      const { head } = JSON.parse(new TextDecoder().decode(data))
      const command = head.servcmd.split('.').at(-1)
      const login = { A2Key: 'key', TinyId: '1', HelloInterval: 120, TimeStamp: Date.now() / 1000 }
      const answer = new TextEncoder().encode(
        JSON.stringify({ head, body: { ErrorCode: 0, CompleteFlag: 1, StartIndex: 0, ...login } }),
      )
      setTimeout(() => this.onmessage({ data: answer.buffer }), takes[command] ?? 0)
    }

    close() {}
  }
  class NoRequest {
    open() {}
    setRequestHeader() {}
    send() {}
    abort() {}
  }
  // As on a phone.
  Object.assign(globalThis, { WebSocket: Socket, XMLHttpRequest: NoRequest, nativeModuleProxy: {} })
})

const as = (userId: string) => chatLogin({ sdkAppId: 1, userId, userSig: 'signature' })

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
  await vi.advanceTimersByTimeAsync(ms)
  return outcome
}

afterEach(() => void vi.useRealTimers())

test('a login that was given up counts as soon as it is there; the next user comes after a slow logout, and stays', async () => {
  vi.useFakeTimers()
  const ended = vi.fn()
  onLoginEnded(ended)
  takes.wslogin = 18_000
  expect(await after(20_000, as('a'))).toBe('连接消息服务超时，请稍后再试。')
  expect(await after(100, as('a'))).toBe('done')

  Object.assign(takes, { wslogin: 0, wslogout: 8000 })
  void chatLogout()
  expect(await after(9000, as('b'))).toBe('done')
  expect(await after(20_000, fetchConversations())).toBe('done')
  expect(ended).not.toHaveBeenCalled()
})
