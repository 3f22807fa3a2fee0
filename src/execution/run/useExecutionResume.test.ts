// @vitest-environment happy-dom
import { act, cleanup, renderHook } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { useIngestionStore } from '@/capture/ingestionStore'
import { useAuthStore } from '@/session/authStore'
import { useExecutionStore } from '../executionStore'
import { useExecutionResume } from './useExecutionResume'

/**
 * Vitest lifts `vi.mock` above the imports, so the spy has to come from `vi.hoisted` to exist when
 * the router's factory refers to it.
 */
const navigate = vi.hoisted(() => vi.fn())
vi.mock('expo-router', () => ({ router: { navigate } }))
vi.mock('@/platform/permissions', () => ({}))
vi.mock('@/platform/sensors/location', () => ({}))

const USER = 'user-linyuan'
const signIn = (userId: string | null) =>
  act(async () => useAuthStore.setState({ session: userId ? ({ user: { id: userId } } as never) : null }))

afterEach(cleanup)

test('a driver who signs out on a stage and in again is recorded again; without a stage nothing starts', async () => {
  const resumeCollecting = vi.fn(async () => true)
  useIngestionStore.setState({ trackId: 'track-1', resumeCollecting })
  const { execution } = useExecutionStore.getState()
  // The hook takes a run as restored only where the queue's owner is the signed-in user, hence
  // USER here.
  const run = (status: 'running' | 'completed') =>
    useExecutionStore.setState({
      isHydrated: true,
      nodePassQueueUserId: USER,
      execution: { ...execution, status, context: { trackId: 'track-1' } as never },
    })
  run('running')
  await signIn(USER)
  renderHook(() => useExecutionResume(USER))
  await vi.waitFor(() => expect(navigate).toHaveBeenCalledWith('/roadbook-mode'))
  // Mounting has resumed once already, so the first return makes 2 calls and the second makes 3.
  for (const times of [2, 3]) {
    await signIn(null)
    await signIn(USER)
    await vi.waitFor(() => expect(resumeCollecting).toHaveBeenCalledTimes(times))
  }
  // The status alone doesn't change the hook's readiness; its effect looks at the status again
  // with the next sign-in.
  run('completed')
  await signIn(null)
  await signIn(USER)
  expect(resumeCollecting).toHaveBeenCalledTimes(3)
  expect(navigate).toHaveBeenCalledTimes(1)
})
