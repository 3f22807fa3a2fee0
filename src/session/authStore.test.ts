import { beforeEach, describe, expect, test, vi } from 'vitest'
import { readText, writeText } from '@/platform/storage/files'
import { signIn } from '../../test/accounts'
import { devServer } from '../../test/devServer'
import { failing, secrets } from '../../test/platform/secureStore'
import type { AuthSession } from './authSession'
import { offlineMessage, useAuthStore } from './authStore'

// The moment at which a write to the secure store ends, for what happens while it runs.
const held = vi.hoisted(() => ({ write: Promise.resolve() }))
vi.mock('@/platform/storage/secureStore', async (original) => {
  const store = await original<typeof import('@/platform/storage/secureStore')>()
  const writeSecret = async (key: string, value: string) => {
    await held.write
    await store.writeSecret(key, value)
  }
  return { ...store, writeSecret }
})

const server = devServer()
const KEY = 'ranvik-auth-session'
const LEGACY_FILE = 'ranvik-auth-session.json'
const REAUTH = '登录已过期，本地比赛仍可继续；恢复网络上传前请重新登录。'
const LINYUAN = { identity: '13800000001', password: 'ranvik-demo' }
const SUHE = { identity: '13800000002', password: 'ranvik-demo' }

const auth = () => useAuthStore.getState()
const stored = () => JSON.parse(secrets.get(KEY) ?? 'null')
const startAgain = () => useAuthStore.setState(useAuthStore.getInitialState(), true)

/** Starts the app again and waits until the server was asked. */
async function restart() {
  startAgain()
  await auth().hydrate()
  await auth().revalidate()
}

const sessionRequests = () =>
  server.state.requests
    .map(({ path }) => path)
    .filter((path) => path.startsWith('/api/v1/auth') || path.endsWith('/me'))

beforeEach(() => {
  server.state.reset()
  server.moods.calm()
  secrets.clear()
  Object.assign(failing, { read: false, write: false, delete: false })
  held.write = Promise.resolve()
  startAgain()
})

describe('signing in', () => {
  test('lasts over a restart, and the server learns which phone it was', async () => {
    await auth().login(LINYUAN)
    expect(auth()).toMatchObject({ connectionStatus: 'online', isHydrated: true, isSubmitting: false, lastError: null })
    const { session } = auth()

    startAgain()
    await auth().hydrate()
    expect(auth()).toMatchObject({ session, connectionStatus: 'offline', isHydrated: true })
    await auth().revalidate()
    expect(auth()).toMatchObject({ session, connectionStatus: 'online' })
    await vi.waitFor(() => expect(server.state.requestsTo('/devices/current')).toHaveLength(2))
  })

  test('while nobody has said what becomes of the user before, that one stays', async () => {
    await auth().login(LINYUAN)
    await expect(auth().login(SUHE)).rejects.toThrow('登录已取消。')
    expect(auth().session?.user.id).toBe('user-linyuan')
  })

  test('works by SMS code', async () => {
    server.state.accounts.sendCode('13900000005')
    const code = server.state.accounts.codeFor('13900000005') ?? ''
    await auth().loginWithSms({ phone: '13900000005', code })
    expect(auth().session?.user.identityValue).toBe('13900000005')
  })

  test('fails with the reason, for the screen and in the store', async () => {
    await expect(auth().login({ ...LINYUAN, password: 'wrong' })).rejects.toThrow('账号或密码错误。')
    expect(auth()).toMatchObject({ session: null, isSubmitting: false, lastError: '账号或密码错误。' })
  })

  test.each([
    ['the user has signed out', () => auth().logout(), undefined],
    ['another user has signed in', () => auth().login(SUHE), 'user-suhe'],
  ])('an answer that comes after %s changes nothing', async (_, act, userId) => {
    const answer = server.moods.hold({ path: '/auth/login' })
    const late = expect(auth().login(LINYUAN)).rejects.toThrow()
    await answer.arrived
    await act()
    answer.letGo()
    await late
    expect(auth()).toMatchObject({ isSubmitting: false, lastError: null })
    expect(auth().session?.user.id).toBe(userId)
    expect(stored()?.user.id).toBe(userId)
  })

  test('nobody was signed in: the server is left alone', async () => {
    await restart()
    expect(auth()).toMatchObject({ session: null, connectionStatus: 'offline', isHydrated: true, lastError: null })
    expect(sessionRequests()).toEqual([])
  })
})

describe('the session and the server', () => {
  test('a token that is about to run out is renewed', async () => {
    server.state.accounts.lifetimes.access = 300
    await auth().login(LINYUAN)
    const old = auth().session?.accessToken
    server.state.accounts.lifetimes.access = 3600
    server.state.requests = []
    await Promise.all([auth().revalidate(), auth().revalidate()])
    expect(sessionRequests()).toEqual(['/api/v1/auth/refresh'])
    expect(auth().connectionStatus).toBe('online')
    expect(auth().session?.accessToken).not.toBe(old)
    expect(stored()).toEqual(auth().session)
  })

  test('a refused token is renewed; a refused renewal leaves the user signed in', async () => {
    await auth().login(LINYUAN)
    server.state.accounts.revokeTokens({ keepRefresh: true })
    await auth().revalidate()
    expect(auth().connectionStatus).toBe('online')

    const { session } = auth()
    server.state.accounts.revokeTokens()
    await auth().revalidate()
    expect(auth()).toMatchObject({ session, connectionStatus: 'reauth_required', lastError: REAUTH })
    await restart()
    expect(auth()).toMatchObject({ session, connectionStatus: 'reauth_required' })
  })

  test.each([
    ['no network', () => server.moods.unreachable()],
    ['a server in trouble', () => server.moods.refuse(503)],
    ['an answer that says nothing', () => server.moods.refuse(200)],
    ["a hotel's page that refuses", () => server.moods.loginPage({ status: 403 })],
  ])('%s: the session stays usable offline, and is confirmed later', async (_, happens) => {
    await auth().login(LINYUAN)
    const confirming = auth().session as AuthSession
    const renewing = { ...confirming, accessTokenExpiresAt: 0 }
    happens()
    for (const session of [confirming, renewing]) {
      useAuthStore.setState({ session, connectionStatus: 'online' })
      await auth().revalidate()
      expect(auth()).toMatchObject({ session, connectionStatus: 'offline', lastError: offlineMessage() })
    }
    server.moods.calm()
    await auth().revalidate()
    expect(auth()).toMatchObject({ connectionStatus: 'online', lastError: null })
  })

  test('a check that hangs ends as no connection and blocks no later one', async () => {
    await auth().login(LINYUAN)
    const { session } = auth()
    const calm = server.moods.slow(3_600_000)
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
    try {
      const hanging = auth().revalidate()
      await vi.advanceTimersByTimeAsync(20_500)
      await hanging
      expect(auth()).toMatchObject({ session, connectionStatus: 'offline', lastError: offlineMessage() })
    } finally {
      vi.useRealTimers()
    }
    calm()
    await auth().revalidate()
    expect(auth().connectionStatus).toBe('online')
  })
})

describe('while the session is being checked', () => {
  const outcomes = ['confirmed', 'renewed', 'failed'] as const

  /** Leaves a check under way; its answer comes when the test lets it go. */
  async function slowCheck(outcome: (typeof outcomes)[number]) {
    server.state.accounts.lifetimes.access = outcome === 'renewed' ? 60 : 3600
    await auth().login(LINYUAN)
    const path = /\/me$|\/refresh$/
    if (outcome === 'failed') server.moods.refuse(503, { path })
    const answer = server.moods.hold({ path })
    const check = auth().revalidate()
    await answer.arrived
    return { check, letGo: answer.letGo }
  }

  test.each(outcomes)('another user signs in, then the first is %s: nothing of them comes back', async (outcome) => {
    const { check, letGo } = await slowCheck(outcome)
    await signIn(SUHE.identity)
    const { session } = auth()
    letGo()
    await check
    expect(auth()).toMatchObject({ session, connectionStatus: 'online' })
    expect(session?.user.id).toBe('user-suhe')
    expect(stored()).toEqual(session)
  })

  test.each(outcomes)('the user signs out, then is %s: nothing stays on the phone', async (outcome) => {
    const { check, letGo } = await slowCheck(outcome)
    await auth().logout()
    letGo()
    await check
    expect(auth()).toMatchObject({ session: null, connectionStatus: 'offline', lastError: null })
    expect(secrets.has(KEY)).toBe(false)
  })

  test('the user signs out while the renewed session is being written', async () => {
    await auth().login(LINYUAN)
    let finishWrite = () => {}
    held.write = new Promise((resolve) => {
      finishWrite = resolve
    })
    const check = auth().revalidate()
    await vi.waitFor(() => expect(server.state.requestsTo('/users/me')).toHaveLength(1))
    const signedOut = auth().logout()
    finishWrite()
    await Promise.all([check, signedOut])
    expect(auth().session).toBeNull()
    expect(secrets.has(KEY)).toBe(false)
  })
})

describe('a secure store that fails', () => {
  test('while the session is read: nothing is deleted, and the session comes back', async () => {
    await auth().login(LINYUAN)
    const { session } = auth()
    startAgain()
    failing.read = true
    const hydrated = auth().hydrate()
    setTimeout(() => {
      failing.read = false
    }, 50)
    await hydrated
    expect(auth()).toMatchObject({ session, isHydrated: true })
  })

  test('for long while the session is read: the app opens without it and goes on trying', async () => {
    await auth().login(LINYUAN)
    const { session } = auth()
    startAgain()
    failing.read = true
    vi.useFakeTimers({ toFake: ['setTimeout'] })
    try {
      const hydrated = auth().hydrate()
      await vi.advanceTimersByTimeAsync(4000)
      await hydrated
      expect(auth()).toMatchObject({ session: null, isHydrated: true })
      failing.read = false
      await vi.advanceTimersByTimeAsync(5000)
      expect(auth().session).toEqual(session)
    } finally {
      vi.useRealTimers()
    }
    await auth().revalidate()
    expect(auth().connectionStatus).toBe('online')
  })

  test('while renewed tokens are written: they hold at once and are saved later', async () => {
    server.state.accounts.lifetimes.access = 60
    await auth().login(LINYUAN)
    const before = stored()
    server.state.accounts.lifetimes.access = 3600
    failing.write = true
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
    try {
      await auth().revalidate()
      const { session } = auth()
      expect(session?.accessToken).not.toBe(before.accessToken)
      expect(auth()).toMatchObject({ connectionStatus: 'offline', lastError: offlineMessage() })
      expect(stored()).toEqual(before)

      await vi.advanceTimersByTimeAsync(20_000)
      failing.write = false
      await vi.advanceTimersByTimeAsync(5000)
      expect(stored()).toEqual(session)
    } finally {
      vi.useRealTimers()
    }
    await vi.waitFor(() => expect(auth().connectionStatus).toBe('online'))
  })

  test('on signing in or out: the user is told, and all stays as it was', async () => {
    failing.write = true
    await expect(auth().login(LINYUAN)).rejects.toThrow()
    expect(auth()).toMatchObject({ session: null, isSubmitting: false })
    failing.write = false
    await auth().login(LINYUAN)
    const { session } = auth()
    failing.delete = true
    await expect(auth().logout()).rejects.toThrow()
    expect(auth()).toMatchObject({ session, connectionStatus: 'online' })
  })
})

describe('what is stored', () => {
  test('a damaged session is removed, with the older file', async () => {
    secrets.set(KEY, '{"accessToken":')
    await writeText(LEGACY_FILE, '{}')
    await restart()
    expect(auth()).toMatchObject({ session: null, isHydrated: true })
    expect(secrets.has(KEY)).toBe(false)
    expect(await readText(LEGACY_FILE)).toBeNull()
  })

  test('the file of an earlier version that was moved, but not deleted, is gone with the next start', async () => {
    await auth().login(LINYUAN)
    await writeText(LEGACY_FILE, JSON.stringify(stored()))
    await restart()
    expect(auth().session?.user.id).toBe('user-linyuan')
    await vi.waitFor(async () => expect(await readText(LEGACY_FILE)).toBeNull())
  })

  test('a session without times is renewed at once', async () => {
    await auth().login(LINYUAN)
    const { issuedAt, accessTokenExpiresAt, refreshTokenExpiresAt, tokenType, ...rest } = stored()
    secrets.set(KEY, JSON.stringify(rest))
    server.state.requests = []
    await restart()
    expect(sessionRequests()).toEqual(['/api/v1/auth/refresh'])
    expect(auth().connectionStatus).toBe('online')
  })

  test.each([
    ['moves into the secure store', (session: object) => session, 'user-linyuan'],
    ['is dropped when it holds no session', () => ({ user: {} }), undefined],
  ])('the file of an earlier version %s', async (_, content, userId) => {
    await auth().login(LINYUAN)
    await writeText(LEGACY_FILE, JSON.stringify(content(stored())))
    secrets.clear()
    startAgain()
    await auth().hydrate()
    expect(auth().session?.user.id).toBe(userId)
    expect(stored()?.user.id).toBe(userId)
    expect(await readText(LEGACY_FILE)).toBeNull()
  })
})
