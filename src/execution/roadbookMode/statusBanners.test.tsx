// @vitest-environment happy-dom
import { act, fireEvent, render, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { useIngestionStore } from '@/capture/ingestionStore'
import { buildStatus, type SourceStatus } from '@/capture/sources/gpsSource'
import { ingestionRuntime } from '@/capture/track/ingestionRuntime'
import { apartFromTrackId } from '@/capture/track/trackContext'
import { now } from '@/platform/clock'
import { monotonicNow } from '@/platform/monotonicClock'
import type { ExecutionContext, ExecutionStatus } from '../executionState'
import { useExecutionStore } from '../executionStore'
import type { HandoverCandidate } from '../handover/handover'
import { useOtherRun } from '../handover/otherRun'
import { StatusRow } from './Instruments'
import { StatusBanners } from './StatusBanners'
import { NO_READINGS, type Readings } from './sampleLoop'
import type { Course } from './useCourse'
import { useGpsBanner } from './useGpsBanner'

vi.mock('@/capture/sources/systemLocationSource', () => ({ createMockLocationGpsSource: () => null }))
vi.mock('@/capture/sources/rawStreamSource', () => ({ createRawDirectGpsSource: () => null }))
// An empty module is enough, as no test here presses a key that restarts the app.
vi.mock('./restartForGps', () => ({}))

/**
 * Props that stay the same in all these tests; readings and gps come on top.
 */
const rest = {
  missingFinish: null,
  onFinish: null,
  onRetry: null,
  finishIsPending: false,
  notice: null,
  wide: false,
  maxHeight: 400,
}

/**
 * useGpsBanner is a hook and needs a component around it. Each rerender works the banner out again
 * from the readings given.
 */
const Banners = ({ readings }: { readings: Readings }) => (
  <StatusBanners {...rest} readings={readings} gps={useGpsBanner(readings)} />
)

test('a stage that is not recorded says why, and asks for the permission that it lacks', () => {
  const restartSource = vi.fn(async () => {})
  // Each call builds the status from scratch, so that needsPermission or an error from the step
  // before doesn't linger.
  const show = (changes: Partial<SourceStatus>) =>
    useIngestionStore.setState({
      restartSource,
      sourceStatus: { ...buildStatus('gps_connector_mock'), state: 'error', ...changes },
    })
  show({ lastError: '系统定位服务未开启。' })
  const { rerender } = render(<Banners readings={NO_READINGS} />)
  // getByText throws when the text is missing, so the line is a check by itself. The banner adds
  // to the error that it goes on trying.
  screen.getByText('系统定位服务未开启。会一直自动重试。')
  show({ lastError: '前台定位权限被拒绝。', needsPermission: true })
  rerender(<Banners readings={NO_READINGS} />)
  // With the permission lacking there is a key, and pressing it starts the source again.
  fireEvent.click(screen.getByRole('button', { name: '允许定位' }))
  expect(restartSource).toHaveBeenCalledOnce()
  show({ state: 'running', started: true })
  // Once the source runs, the same place is free for the hint that the total counts from box 5 and
  // wants calibrating.
  rerender(<Banners readings={{ ...NO_READINGS, countsFromBox: 5 }} />)
  expect(screen.queryByText(/没有在记录/)).toBeNull()
  screen.getByText('里程从第 5 格算起，请双击眼前那一格的总里程校准')
})

test('an outside receiver that is silent for a minute gives way to the phone’s own location, by a key', async () => {
  // The change of source fails in this mock and leaves an error in the store, which the banner has
  // to show at the end.
  const setSourceMode = vi.fn(async () => useIngestionStore.setState({ inputError: '前台定位权限被拒绝。' }))
  const silentFor = (seconds: number) => {
    // A plain field on the runtime and not store state, so changing it renders nothing; the test
    // has to rerender. It is set on the monotonic clock.
    ingestionRuntime.lastPointAt = monotonicNow() - seconds * 1000
  }
  useIngestionStore.setState({
    setSourceMode,
    sourceMode: 'nmea_direct',
    sourceStatus: { ...buildStatus('nmea_direct'), state: 'running', started: true },
  })
  const key = () => screen.queryByRole('button', { name: '改用手机定位' })
  silentFor(50)
  const { rerender } = render(<Banners readings={{ ...NO_READINGS, pause: 'stale' }} />)
  // Fifty seconds are already stale for the readings, but too short to offer the other source. At
  // sixty the key is there.
  expect(key()).toBeNull()
  silentFor(60)
  rerender(<Banners readings={{ ...NO_READINGS, pause: 'stale' }} />)
  // Waiting inside act lets the mock's store change reach the screen. If the key were missing,
  // nothing would be clicked and the next check would fail.
  await act(async () => key()?.click())
  expect(setSourceMode).toHaveBeenCalledWith('gps_connector_mock')
  screen.getByText(/前台定位权限被拒绝/)
})

test('a phone that another one has taken over from never says that the stage is done', () => {
  const { execution } = useExecutionStore.getState()
  // The status is the same as after a real finish; only isHandedOver tells the two apart.
  useExecutionStore.setState({ execution: { ...execution, status: 'completed', isHandedOver: true } })
  render(<Banners readings={NO_READINGS} />)
  screen.getByText('另一台设备在接着跑')
  expect(screen.queryByText(/已完成/)).toBeNull()
})

test('where two phones have different roadbooks, the driver can let this one’s run count by itself', () => {
  const { execution } = useExecutionStore.getState()
  // This phone drives v2 and the other one v1, so the other run can't simply be taken over. The
  // casts leave out the fields that this test doesn't set.
  const context = { roadbookVersionId: 'v2' } as ExecutionContext
  useExecutionStore.setState({ execution: { ...execution, status: 'running', context } })
  const candidate = { trackId: 'track-other', roadbookVersionId: 'v1' } as HandoverCandidate
  useOtherRun.setState({ answer: 'offered', candidate })
  render(<Banners readings={NO_READINGS} />)
  fireEvent.click(screen.getByRole('button', { name: '用这台重新开始' }))
  expect(screen.queryByText('这个赛段在另一台设备上还没结束')).toBeNull()
  // The key does more than close the banner: the other track is remembered as the one that this
  // run is kept apart from.
  expect(apartFromTrackId()).toBe('track-other')
})

test('points wait for the driver’s answer as long as the stage is driven, also where the server has a copy of them', () => {
  const { execution } = useExecutionStore.getState()
  // Wrapped in act because the second call changes the status while the row is mounted.
  const at = (status: ExecutionStatus) => act(() => useExecutionStore.setState({ execution: { ...execution, status } }))
  at('running')
  useOtherRun.setState({ answer: 'offered' })
  // The server has a copy of them.
  useIngestionStore.setState({ pointsQueued: 900, lastUploadAt: now() })
  // Only the fields that the row needs here, hence the cast.
  const course = { target: null, waypoints: { validated: 0, total: 16 } } as Course
  render(<StatusRow course={course} readings={NO_READINGS} now={now()} landscape={false} onPressMore={() => {}} />)
  // Despite 900 queued points and an upload just now, the open question comes first while the
  // stage is driven. Once the status is syncing, the number of points shows instead.
  screen.getByText('待回答')
  at('syncing')
  screen.getByText('补传中 · 900 点')
})
