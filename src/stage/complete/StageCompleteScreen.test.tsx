// @vitest-environment happy-dom
import { act, cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { useWorkbenchStore } from '@/events/workbenchStore'
import { useExecutionStore } from '@/execution/executionStore'
import { askAgain } from '@/server/answers'
import { useAuthStore } from '@/session/authStore'
import { STAGE_ROUTE } from '../../../dev-server/events/stageRoute'
import { SUHE, signIn } from '../../../test/accounts'
import { devServer } from '../../../test/devServer'
import { driveAlong } from '../../../test/stageDrive'
import { StageCompleteScreen } from './StageCompleteScreen'

// Renders nothing in place of the photos card, which keeps whatever it shows or loads out of these
// tests.
vi.mock('@/capture/photos/TrackPhotosCard', () => ({ TrackPhotosCard: () => null }))

/**
 * The same ids go into the server's track and the app's execution context, so that both speak of
 * one run.
 */
const RUN = { eventId: 'event-yadan', stageId: 'stage-yadan-1', userId: 'user-suhe' }

afterEach(cleanup)

test('the time of a stage appears once the server has worked it out', async () => {
  await signIn(SUHE)
  const { tracks } = devServer().state
  const track = tracks.create({
    ...RUN,
    id: 'track-1',
    deviceId: 'phone',
    sourceMode: 'gps_connector_mock',
    title: null,
    roadbookVersionId: null,
    continuesTrackId: null,
  })
  // Finished but without points: everything counts as uploaded, yet there is nothing to work out a
  // time from, hence the dash below.
  track.finished = true
  useExecutionStore.setState(({ execution }) => ({
    execution: { ...execution, status: 'completed', context: { ...RUN, trackId: 'track-1' } as never },
  }))
  render(<StageCompleteScreen distanceM="19360" />)
  await screen.findByText('✓ 已全部上传')
  // Run inside act, so that the new answers are rendered before getByText looks, which doesn't
  // wait as findByText does.
  await act(askAgain)
  screen.getByText('—')

  // One fix per second along the route gives the server a drive to time; the pattern accepts any
  // time under an hour.
  track.points = driveAlong(STAGE_ROUTE, { fixesPerSecond: 1 })
  await act(askAgain)
  screen.getByText(/^0:\d\d:\d\d$/)
})

test('a stage that was withdrawn while it was driven promises no place in the standings', async () => {
  await signIn(SUHE)
  useExecutionStore.setState(({ execution }) => ({
    execution: { ...execution, status: 'completed', context: { ...RUN, trackId: 'track-1' } as never },
  }))
  render(<StageCompleteScreen />)
  await screen.findByText(/^成绩公布后/)
  act(() => useWorkbenchStore.setState({ withdrawnStages: [RUN.stageId] }))
  screen.getByText(/^组织方已撤下这个赛段/)
  expect(screen.queryByText(/^成绩公布后/)).toBeNull()
  // The store outlives the test, and cleanup only unmounts the screen, so the withdrawal has to be
  // taken back by hand.
  act(() => useWorkbenchStore.setState({ withdrawnStages: [] }))
})

test('what waits for the server names the way to sign in, also to a driver who has signed out', async () => {
  // Without a session useSignedInUser gives null, which alone makes SendRest ask for a sign-in.
  await useAuthStore.getState().logout()
  useExecutionStore.setState(({ execution }) => ({
    execution: { ...execution, status: 'sync_failed', context: { ...RUN, trackId: 'track-1' } as never },
  }))
  render(<StageCompleteScreen />)
  await screen.findByText(/要重新登录才能上传/)
  screen.getByRole('button', { name: '重新登录' })
})
