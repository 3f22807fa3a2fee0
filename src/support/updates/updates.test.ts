/*
 * Tests the update rules directly, and the store through a test server and a test storage. Checks
 * get their time as an argument, counted from NOW, so two weeks of offers pass without waiting.
 * The store, the server and the storage are shared by the tests and reset before each one.
 */
import { beforeEach, expect, test } from 'vitest'
import { devServer } from '../../../test/devServer'
import { secrets } from '../../../test/platform/secureStore'
import { parseUpdateResult, resolveSource, shouldPrompt } from './updateRules'
import { useAppUpdateStore } from './updateStore'

const server = devServer()
const store = () => useAppUpdateStore.getState()
const DAY = 86_400_000
/**
 * Months count from 0, so this is midnight UTC on 1 June 2026.
 */
const NOW = Date.UTC(2026, 5, 1)

beforeEach(() => {
  server.state.reset()
  server.moods.calm()
  secrets.clear()
  // `true` replaces the state instead of merging into it. A request under way lives outside the
  // state and is not reset, so each test has to await its checks.
  useAppUpdateStore.setState(useAppUpdateStore.getInitialState(), true)
})

test('a version may come as a number', () => {
  const latest = { version_code: 87, version_name: 1.19, notes: [1, '', '更稳'], published_at: 20260601 }
  expect(parseUpdateResult({ update: 'remind', latest })?.latest).toMatchObject({
    versionName: '1.19',
    notes: ['1', '更稳'],
    publishedAt: '20260601',
  })
})

test('a new version is offered three times, three days apart, and whenever the user asks', async () => {
  server.state.versions.offer('remind')
  const offered: number[] = []
  // The showings on days 0, 3 and 6 bring the count to 3. On day 9 the interval has passed again,
  // but the count is no longer below the limit.
  for (let day = 0; day < 14; day += 1) {
    await store().check({ now: NOW + day * DAY })
    if (!store().pending) continue
    offered.push(day)
    store().markShown(NOW + day * DAY)
    store().dismiss()
  }
  expect(offered).toEqual([0, 3, 6])
  await store().check({ now: NOW + 14 * DAY, manual: true })
  expect(store().pending).toBe(true)
})

test('a check by hand waits for the one that is under way', async () => {
  server.state.versions.offer('remind')
  // With three offers on record the automatic check alone would leave the dialog off, so `pending`
  // at the end must come from the check by hand.
  secrets.set('ranvik-app-update-prompt', JSON.stringify({ versionCode: 86, count: 3, lastShownAt: NOW }))
  const answer = server.moods.hold()
  const automatic = store().check({ now: NOW })
  // The first request must have arrived before the second check starts, or there would be nothing
  // to join.
  await answer.arrived
  const byHand = store().check({ now: NOW, manual: true })
  answer.letGo()
  expect(await byHand).toMatchObject({ update: 'remind' })
  await automatic
  expect(store().pending).toBe(true)
  expect(server.state.requestsTo('/app-update')).toHaveLength(1)
})

test('the first start is told once, when the server hears it', async () => {
  const reachable = server.moods.unreachable()
  expect(await store().check({ now: NOW })).toBeNull()
  reachable()
  // The failed attempt set neither the marker nor `checkedAt`, so a check at the same moment asks
  // again and still reports the first start.
  await store().check({ now: NOW })
  await store().check({ now: NOW + 1000 })
  await store().check({ now: NOW + DAY })
  expect(server.state.versions.firstOpens).toBe(1)
  // The unreachable attempt, the one that followed and the one a day later; the check after a
  // second was answered from the held result.
  expect(server.state.requestsTo('/app-update')).toHaveLength(3)
})

test('a forced update can’t be put off', async () => {
  server.state.versions.offer('force')
  await store().check({ now: NOW })
  store().dismiss()
  expect(store().pending).toBe(true)
})

test('what the server says', () => {
  const latest = { version_code: 86, notes: ['一', '', '二'] }
  expect(parseUpdateResult({ update: 'remind', latest, download_page_url: 'http://a.example/x' })).toMatchObject({
    update: 'remind',
    latest: { notes: ['一', '二'] },
    downloadPageUrl: '',
  })
  // A version code sent as text is not taken for a number. Without a version there is nothing to
  // offer, so even 'force' becomes 'none'.
  expect(parseUpdateResult({ update: 'force', latest: { version_code: '86' } })).toMatchObject({ update: 'none' })
  expect(shouldPrompt(parseUpdateResult({ update: 'remind', latest }), null, NOW)).toBe(true)
})

// 'auto' leaves the decision to the installer, while 'store' settles it even when the installer is
// unknown.
test.each([
  ['auto', 'com.huawei.appmarket', 'store'],
  ['auto', 'com.android.packageinstaller', 'official'],
  ['auto', null, 'official'],
  ['store', null, 'store'],
] as const)('channel %s, installed by %s: %s', (channel, installer, source) => {
  expect(resolveSource(channel, installer)).toBe(source)
})
