// @vitest-environment happy-dom
import { act, render, renderHook, screen, waitFor } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { acquireSystemGnss } from '@/capture/sources/systemGnss'
import { usePermissionPrompt } from '@/consent/permissions/permissionPrompt'
import { countSteadily, stageNow } from '@/events/serverClock'
import { storedTask } from '@/events/stageTasks'
import { useWorkbenchStore } from '@/events/workbenchStore'
import type { GnssEvent } from '@/platform/sensors/ranvikTime'
import { SUHE, signIn } from '../../test/accounts'
import { demoRoadbook } from '../../test/demoRoadbook'
import { devServer } from '../../test/devServer'
import { StageStartScreen } from './start/StageStartScreen'
import { useSatelliteTime } from './useSatelliteTime'

const MINUTE_MS = 60_000
const FIVE_DAYS_MS = 5 * 24 * 60 * MINUTE_MS

/**
 * Hoisted, because the mock factories run before the module's own constants exist. `tell` is the
 * listener registered at the moment and null while nobody listens, so the tests use it both to
 * send events and to see whether listening has stopped.
 */
const receiver = vi.hoisted(() => ({ tell: null as ((event: GnssEvent) => void) | null, mayListen: true }))
vi.mock('@/platform/permissions', async (original) => ({
  ...(await original<object>()),
  locationPermission: {
    check: async () => ({ granted: receiver.mayListen, canAskAgain: true }),
    // Asking grants the right for good: later checks read the same flag.
    async request() {
      receiver.mayListen = true
      return { granted: true }
    },
  },
}))
vi.mock('@/platform/sensors/ranvikTime', () => ({
  countsSleep: true,
  RanvikTime: {
    // There is one slot, so a newer listener replaces the older one, and removing empties it.
    addListener: (_: string, tell: typeof receiver.tell) => {
      receiver.tell = tell
      return { remove: () => (receiver.tell = null) }
    },
    startGnss: () => true,
    stopGnss: () => {},
    elapsedRealtime: () => performance.now(),
    bootCount: () => 1,
  },
}))

// Runs after a failed test too, so a faked date can't leak into the next one.
afterEach(() => void vi.useRealTimers())

test.each([
  ['a new start, on a phone that was set right meanwhile', 0, false],
  ['an empty battery', FIVE_DAYS_MS, true],
  ['a new start, on a phone that gets its location permission with the check', 3 * MINUTE_MS, false],
])('without network, after %s, satellites tell when a stage starts', async (_, behindMs, mayListen) => {
  // Must be set before the hook is rendered, since the hook checks the permission as it mounts.
  receiver.mayListen = mayListen
  const right = Date.now()
  // Only `Date` is faked, and it stands still. Real timers go on, which `waitFor` needs for its
  // polling. `right` was read before this, so it is the true time.
  vi.useFakeTimers({ toFake: ['Date'], now: right - behindMs })
  // When the server was heard last the phone was three minutes behind the server.
  const task = { stage: { id: 'stage-1' }, clockOffsetMs: 3 * MINUTE_MS }
  useWorkbenchStore.setState({ stageTasksByEvent: { event: [task] as never } })
  // The time as the stage sees it: the phone's stage clock plus the stored offset. If the task or
  // its offset were lost, NaN would make the comparisons below fail.
  const serverTime = () =>
    stageNow() + (useWorkbenchStore.getState().stageTasksByEvent.event?.[0]?.clockOffsetMs ?? Number.NaN)
  // Before any satellite is heard the sum is about `right - behindMs` plus the three stored
  // minutes, so it lies below four. With the empty battery that is still almost five days behind.
  expect(serverTime()).toBeLessThan(right - behindMs + 4 * MINUTE_MS)

  renderHook(useSatelliteTime)
  // The check's source listens for itself.
  const leave = mayListen ? () => {} : acquireSystemGnss(() => {})
  await waitFor(() => expect(receiver.tell).not.toBeNull())
  // The fix carries the true time in `gpsTime`, while `at` is the phone's own wrong one; the
  // difference is what sets the clock.
  receiver.tell?.({ kind: 'fix', gpsTime: right, at: Date.now(), mocked: false } as GnssEvent)
  // A sixtieth of a minute: within one second of the true time.
  expect(Math.abs(serverTime() - right)).toBeLessThan(MINUTE_MS / 60)
  leave()
  // The page has stopped listening too.
  expect(receiver.tell).toBeNull()
})

test('a start page that an empty battery keeps shut leads to the right to locate, and opens when satellites are heard', async () => {
  await signIn(SUHE)
  const right = Date.now()
  vi.useFakeTimers({ toFake: ['Date'], now: right - FIVE_DAYS_MS })
  receiver.mayListen = false
  // The stage opened a minute ago in truth. By the phone's clock it opens in five days less one
  // minute, hence the 4 days, 23 hours and 59 minutes expected on the page.
  const opensAt = new Date(right - MINUTE_MS).toISOString()
  const gate = { allowed: false, reason: 'not_yet_open', opensAt, message: '' }
  useWorkbenchStore.setState({
    selectedEventId: 'event-yadan',
    selectedStageId: 'stage-yadan-1',
    stageRoadbookCache: { 'stage-yadan-1': await demoRoadbook(1) },
    stageTasksByEvent: {
      'event-yadan': [storedTask({ stage: { id: 'stage-yadan-1' }, timeGates: { 'stage.start': gate } })],
    },
  })
  // With no server to answer and a stored gate that says no, only a corrected clock can open the
  // page.
  devServer().moods.unreachable()
  render(<StageStartScreen />)
  screen.getByText(/^4 天 23 小时 59 分钟后可开始赛事/)
  const allow = await screen.findByRole('button', { name: '允许定位' })
  act(() => allow.click())
  // The app's own explanation comes before the system's request, so nothing listens until it has
  // been answered.
  await waitFor(() => expect(usePermissionPrompt.getState().pending).toMatchObject({ kind: 'location' }))
  usePermissionPrompt.getState().answer(true)
  await waitFor(() => expect(receiver.tell).not.toBeNull())
  act(() => receiver.tell?.({ kind: 'fix', gpsTime: right, at: Date.now(), mocked: false } as GnssEvent))
  screen.getByRole('button', { name: '开始检查' })
  expect(receiver.tell).toBeNull()
})

test('indoors nobody goes on listening once the server has told the time', async () => {
  receiver.mayListen = true
  renderHook(useSatelliteTime)
  await waitFor(() => expect(receiver.tell).not.toBeNull())
  // An event without a fix: it tells no time but still wakes the listener.
  const hearSome = () => receiver.tell?.({ kind: 'satellites', usedTotal: 0, visible: {}, used: {} })
  hearSome()
  expect(receiver.tell).not.toBeNull()
  countSteadily()
  // The hook looks at the clock only when an event arrives, so it takes another one after the time
  // is known to make it stop.
  hearSome()
  expect(receiver.tell).toBeNull()
})
