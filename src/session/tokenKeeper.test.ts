/*
 * Exercises the renewal of access tokens through requests: a test calls apiRequest with a token it
 * knows, then looks at the answer, at the refreshes the dev server recorded and at the store's
 * connection status. The network module is replaced by one that claims to be online and lets a
 * test play the return of the network. Each test begins signed out, with an empty secure store.
 * The table at the end checks nextCheckIn by plain numbers.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { apiRequest } from '@/server/apiRequest'
import { devServer } from '../../test/devServer'
import { secrets } from '../../test/platform/secureStore'
import { nextCheckIn } from './authSession'
import { useAuthStore } from './authStore'

/**
 * vi.mock is lifted above the imports, so the object its factory writes to has to be lifted too.
 * It holds the listener registered last.
 */
const network = vi.hoisted(() => ({ returns: () => {} }))
vi.mock('@/platform/network', () => ({
  isOnline: () => true,
  onNetworkReturn: (listener: () => void) => {
    network.returns = listener
  },
}))

const server = devServer()
const auth = () => useAuthStore.getState()
const signInAs = async (identity: string) => {
  // Waiting for one more device report than before keeps the report that follows a login from
  // arriving later, when the test has already revoked tokens or changed the server's mood.
  const reports = server.state.requestsTo('/devices/current').length
  await auth().login({ identity, password: 'ranvik-demo' })
  await vi.waitFor(() => expect(server.state.requestsTo('/devices/current')).toHaveLength(reports + 1))
  return auth().session?.accessToken ?? ''
}
const refreshes = () => server.state.requestsTo('/auth/refresh').length
const ask = (token: string) => apiRequest('/api/v1/mobile/profile', { token })

beforeEach(async () => {
  server.state.reset()
  server.moods.calm()
  secrets.clear()
  await auth().logout()
})

test('calls that are refused together are renewed once, and every one is answered', async () => {
  const token = await signInAs('13800000001')
  server.state.accounts.revokeTokens({ keepRefresh: true })
  const answers = await Promise.all([ask(token), ask(token), ask(token)])
  expect(answers.map(({ status }) => status)).toEqual([200, 200, 200])
  expect(refreshes()).toBe(1)

  server.state.requests = []
  // The caller still passes the old token. A single recorded request shows that the new one was
  // put in before sending; otherwise a 401 and a second try would be counted.
  expect((await ask(token)).status).toBe(200)
  expect(server.state.requestsTo('/mobile/profile')).toHaveLength(1)
})

test('a token that has ended by the clock is renewed before it is sent', async () => {
  const token = await signInAs('13800000001')
  // The argument is worked out while the spy still passes through to the real clock. From then on
  // time stands still, one access lifetime ahead.
  vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 1000 * server.state.accounts.lifetimes.access)
  server.state.requests = []
  expect((await ask(token)).status).toBe(200)
  expect(server.state.requestsTo('/mobile/profile').map(({ status }) => status)).toEqual([200])
})

test.each([
  ['with the network', () => network.returns()],
  ['when only the server is back', () => {}],
])('a call that comes %s after the token has ended is answered at once', async (_, happens) => {
  const token = await signInAs('13800000001')
  server.moods.unreachable()
  // This check was not started by the token keeper, so the keeper's own pause of five seconds has
  // not begun and the 401 below may lead to a renewal at once.
  await auth().revalidate()
  server.state.accounts.revokeTokens({ keepRefresh: true })
  server.moods.calm()
  happens()
  expect((await ask(token)).status).toBe(200)
})

test('a token that ends where nobody renews it is a missing network; guests get what guests get', async () => {
  const token = await signInAs('13800000001')
  server.state.accounts.revokeTokens({ keepRefresh: true })
  // The renewal fails without being refused, so the session counts as offline and the keeper
  // throws a network error instead of passing on the 401.
  server.moods.refuse(503, { path: '/auth/' })
  await expect(ask(token)).rejects.toThrow('网络不通')
  // Asked again at once, too.
  await expect(ask(token)).rejects.toThrow('网络不通')
  const answer = await apiRequest('/api/v1/mobile/public-events/event-yadan', { token, isForGuests: true })
  expect(answer.status).toBe(200)
  server.moods.calm()
  await auth().revalidate()
  expect((await ask(token)).status).toBe(200)
})

test("another user's call never gets the token of who is signed in now", async () => {
  const first = await signInAs('13800000001')
  await auth().logout()
  await signInAs('13800000002')
  server.state.accounts.revokeTokens({ userId: 'user-linyuan' })
  // The keeper knows the first token under its own user's id, which is not that of the session. It
  // is sent unchanged, and its 401 starts no renewal.
  expect((await ask(first)).status).toBe(401)
  expect(refreshes()).toBe(0)
})

test('a refused renewal is not asked for again with every call', async () => {
  const token = await signInAs('13800000001')
  server.state.accounts.revokeTokens()
  // The first call brings the refused renewal and with it reauth_required; after that
  // isWorthAsking turns the other three down.
  for (let call = 0; call < 4; call += 1) expect((await ask(token)).status).toBe(401)
  expect(refreshes()).toBe(1)
  expect(auth().connectionStatus).toBe('reauth_required')
})

test('a call that is refused with a good token costs one check, not a renewal', async () => {
  const token = await signInAs('13800000001')
  server.moods.refuse(401, { path: '/mobile/profile' })
  // The check after the first 401 confirms the token and the status stays online, so for 60
  // seconds the same token is not checked again.
  for (let call = 0; call < 3; call += 1) expect((await ask(token)).status).toBe(401)
  expect(server.state.requestsTo('/users/me')).toHaveLength(1)
  expect(refreshes()).toBe(0)
})

test('"offline" ends by itself: when the network returns, and when only the server does', async () => {
  await signInAs('13800000001')
  server.moods.unreachable()
  await auth().revalidate()
  expect(auth().connectionStatus).toBe('offline')
  server.moods.calm()
  network.returns()
  await vi.waitFor(() => expect(auth()).toMatchObject({ connectionStatus: 'online', lastError: null }))

  server.moods.unreachable()
  await auth().revalidate()
  server.moods.calm()
  await vi.waitFor(() => expect(auth().connectionStatus).toBe('online'))
})

// The columns are status, lifetime in seconds, failures so far and seconds until the next check. A
// token of 3600 s is looked after 300 s before its end, one of 20 s after 10, and one of a month
// already after 3600. One failure gives 2 s, three give 8, and 900 no more than 30.
test.each([
  ['a token of an hour', 'online', 3600, 0, 3300],
  ['a token of twenty seconds', 'online', 20, 0, 10],
  ['a token of a month', 'online', 30 * 86_400, 0, 3600],
  ['a token without a lifetime', 'online', 0, 0, 3600],
  ['the first failure', 'offline', 3600, 1, 2],
  ['the third failure', 'offline', 0, 3, 8],
  ['a night without network', 'offline', 0, 900, 30],
  ['a refused renewal', 'reauth_required', 0, 0, 600],
] as const)('after %s the session is looked after in time', (_, status, lifetime, failures, seconds) => {
  // With now at 0, the end of the token in milliseconds is simply its lifetime times 1000.
  const session = { accessTokenExpiresIn: lifetime, accessTokenExpiresAt: lifetime * 1000 } as never
  expect(nextCheckIn(session, { status, failures, now: 0 })).toBe(seconds * 1000)
})
