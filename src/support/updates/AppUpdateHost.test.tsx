// @vitest-environment happy-dom
import { act, render, screen, waitFor } from '@testing-library/react'
import { expect, test } from 'vitest'
import { useExecutionStore } from '@/execution/executionStore'
import { useLiveJourney } from '@/explore/liveJourney'
import { useAuthStore } from '@/session/authStore'
import { LINYUAN, signIn } from '../../../test/accounts'
import { devServer } from '../../../test/devServer'
import '../../../test/expoRouter'
import { AppUpdateHost } from './AppUpdateHost'
import { useAppUpdateStore } from './updateStore'

const server = devServer()
/**
 * Pairs what is on screen with how often the offer was recorded, so a dialog that shows uncounted,
 * or is counted while hidden, fails the test.
 */
const shown = () => [screen.queryByText('发现新版本') !== null, useAppUpdateStore.getState().record?.count ?? 0]
const execution = (status: 'running' | 'completed') => ({ ...useExecutionStore.getState().execution, status })

test('after a cold start in the middle of a stage a new version waits for its end', async () => {
  server.state.versions.offer('remind')
  render(<AppUpdateHost />)
  await waitFor(() => expect(useAppUpdateStore.getState().pending).toBe(true))
  expect(shown()).toEqual([false, 0])
  await act(() => signIn(LINYUAN))
  // With somebody signed in, a hydrated session is not enough: the run and the journey must also
  // have been read for this user.
  act(() => useAuthStore.setState({ isHydrated: true }))
  expect(shown()).toEqual([false, 0])

  const nodePassQueueUserId = 'user-linyuan'
  act(() => useExecutionStore.setState({ isHydrated: true, nodePassQueueUserId, execution: execution('running') }))
  act(() => useLiveJourney.setState({ readFor: nodePassQueueUserId }))
  expect(shown()).toEqual([false, 0])
  // 'completed' is not among the statuses that hold the dialog back, so this one change lets the
  // waiting offer through, and the host counts it once.
  act(() => useExecutionStore.setState({ execution: execution('completed') }))
  expect(shown()).toEqual([true, 1])
})
