// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { useAuthStore } from '@/session/authStore'
import { SUHE, signIn } from '../../../test/accounts'
import { useTutorialStore } from './tutorialStore'
import { useTutorials } from './useTutorials'

// Follows the owner of the marks from the device to the user and back, with the hook mounted
// throughout.
test('after a sign-out the marks are the phone’s own again', async () => {
  // While this is false and the status idle, the hook asks nothing and the first wait would fail.
  useAuthStore.setState({ isHydrated: true })
  const { result } = renderHook(useTutorials)
  await vi.waitFor(() => expect(useTutorialStore.getState()).toMatchObject({ owner: 'device', status: 'ready' }))
  await act(() => signIn(SUHE))
  await vi.waitFor(() => expect(useTutorialStore.getState()).toMatchObject({ owner: 'user-suhe', status: 'ready' }))
  await act(() => useAuthStore.getState().logout())
  // The hook gives null while the owner is still the user, so an empty list shows that the
  // device's marks were read.
  await vi.waitFor(() => expect(result.current.seen).toEqual([]))
})
