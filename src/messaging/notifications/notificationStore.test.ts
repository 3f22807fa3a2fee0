/*
 * Tests the notification store and the preference calls against `devServer`. The push channel and
 * the permission question are mocked, so that a test can choose their answers, while `moods`
 * refuses or holds requests to create failures and races. Server and store are reset and LINYUAN
 * is signed in before each test, which then looks at the store's state, the server's records or
 * both.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { useAuthStore } from '@/session/authStore'
import { currentAccessToken } from '@/session/signedInUser'
import { LINYUAN, SUHE, signIn } from '../../../test/accounts'
import { devServer } from '../../../test/devServer'
import { glyphOf, OTHER_GLYPH } from './noticeKinds'
import { fetchSettings, saveSettings } from './notificationApi'
import { useNotificationStore } from './notificationStore'

/**
 * `vi.mock` is hoisted above the imports, so the mocks that its factories use must be made in
 * `vi.hoisted`; otherwise they wouldn't exist yet.
 */
const push = vi.hoisted(() => ({ configured: vi.fn(() => true), register: vi.fn(async () => 'push-token') }))
const asked = vi.hoisted(() => ({ permission: vi.fn(async () => true) }))
vi.mock('@/platform/ranvikPush', () => ({ RanvikPush: push }))
vi.mock('@/consent/permissions/permissions', () => ({ requestNotificationsWithRationale: asked.permission }))

const { state, moods } = devServer()
/**
 * Called anew for each look, since a state taken earlier wouldn't show later changes.
 */
const store = useNotificationStore.getState
const token = () => currentAccessToken() ?? ''
const first = () => store().items[0]?.id ?? ''

beforeEach(async () => {
  state.reset()
  moods.calm()
  store().reset()
  await signIn(LINYUAN)
})

test('notices are counted, opened and marked, and a failed load keeps them', async () => {
  await store().load(token())
  expect(store()).toMatchObject({ unread: 2, loading: false, error: null })
  // Only the first call lowers the count, from 2 to 1: the second finds the notice already read,
  // and the third finds no notice with that id.
  store().markOneRead(first())
  store().markOneRead(first())
  store().markOneRead('unknown')
  expect(store().unread).toBe(1)

  // The refusal lasts until `calm()` is called, so this load fails while the count and the five
  // items stay.
  const calm = moods.refuse(500, { path: '/notifications' })
  await store().load(token())
  expect(store()).toMatchObject({ unread: 1, error: '加载失败，请稍后再试。', loading: false })
  expect(store().items).toHaveLength(5)
  calm()
  await store().markAllRead(token())
  expect(store().unread).toBe(0)
  expect(state.notices.unread('user-linyuan')).toBe(0)
})

test('each kind of notice that the server tells has a row of its own', async () => {
  state.notices.broadcast('集合地点改了')
  await store().load(token())
  // A kind without a glyph of its own would fall back to `OTHER_GLYPH` and turn up in this list.
  expect(store().items.filter((notice) => glyphOf(notice) === OTHER_GLYPH)).toEqual([])
})

test('what is read while the list is on its way stays read', async () => {
  await store().load(token())
  const read = first()
  // The list is asked for before the reading and answered after it. The reading has the higher
  // number, so the load marks the item as read and keeps the count of 1 instead of the server's 2.
  const answer = moods.hold({ path: '/notifications' })
  const loading = store().load(token())
  store().markOneRead(read)
  answer.letGo()
  await loading
  expect(store().items[0]).toMatchObject({ id: read, read: true })
  expect(store()).toMatchObject({ unread: 1, loading: false })
})

test('an answer for the user before is not shown, and their phone is not registered for the next one', async () => {
  const answer = moods.hold({ path: '/notifications' })
  const late = store().load(token())
  await answer.arrived
  // The user changes while the channel is still registering, so `registerPush` finds another user
  // id afterwards and stops before it sends the device.
  push.register.mockImplementationOnce(async () => {
    await signIn(SUHE)
    return 'push-token'
  })
  await store().registerPush(token())
  answer.letGo()
  await late
  expect(store().items).toEqual([])
  expect(state.notices.devices.size).toBe(0)

  // `token()` now gives the second user's token, so the same phone is registered under
  // `user-suhe`.
  await store().registerPush(token())
  expect(store().pushPhase).toBe('registered')
  expect([...state.notices.devices.values()]).toEqual([{ userId: 'user-suhe', token: 'push-token' }])
  await useAuthStore.getState().logout()
})

test('without leave to notify nothing is registered, and a failure tells why until the next try', async () => {
  // Each `Once` answer serves a single call, so the three tries meet a refused permission, a
  // failing channel and an unconfigured one in turn.
  asked.permission.mockResolvedValueOnce(false)
  await store().registerPush(token())
  expect(store()).toMatchObject({ pushPhase: 'denied', pushError: null })
  push.register.mockRejectedValueOnce(new Error('推送通道没有回应'))
  await store().registerPush(token())
  expect(store()).toMatchObject({ pushPhase: 'failed', pushError: '推送通道没有回应' })
  push.configured.mockReturnValueOnce(false)
  await store().registerPush(token())
  expect(store().pushPhase).toBe('unconfigured')
  expect(state.requestsTo('/push-devices')).toEqual([])
})

test('preferences travel as a list to the phone, and as a map back', async () => {
  const { groups } = await fetchSettings(token())
  // Turns the list into a map from code to boolean, with `results` alone switched off.
  const wished = Object.fromEntries(groups.map(({ code }) => [code, code !== 'results']))
  const saved = await saveSettings(token(), { groups: wished, quietHours: { enabled: false, start: '', end: 'abc' } })
  expect(saved.groups.find(({ code }) => code === 'results')?.enabled).toBe(false)
  expect(saved.quietHours).toMatchObject({ enabled: false, end: 'abc' })
})
