// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { usePrivacyStore } from '@/consent/privacyStore'
import { useWorkbenchStore } from '@/events/workbenchStore'
import { useAuthStore } from '@/session/authStore'
import { useReturn } from './useReturn'

/**
 * vi.mock factories run before the imports, so what they share with the test has to be hoisted
 * too. returnToApp does nothing until the hook registers its listener, which then takes its place.
 */
const phone = vi.hoisted(() => ({ flushQueue: vi.fn(async () => {}), returnToApp: (_: 'active') => {} }))
vi.mock('@/capture/ingestionStore', () => ({
  useIngestionStore: { getState: () => ({ flushQueue: phone.flushQueue }) },
}))
vi.mock('@/platform/appState', () => ({
  onAppStateChange: (listener: typeof phone.returnToApp) => {
    phone.returnToApp = listener
    return () => {}
  },
}))

test('on return the track is sent while roadbooks are still loading', async () => {
  // Never settles: if the return waited for the events, flushQueue would not be reached and the
  // last expectation would fail.
  const loadEvents = vi.fn(() => new Promise<void>(() => {}))
  usePrivacyStore.setState({ status: 'agreed' })
  useAuthStore.setState({ session: { accessToken: 'token', user: { id: 'u1' } } as never, revalidate: async () => {} })
  // Only the status 'error', together with a token, makes the return load events.
  useWorkbenchStore.setState({ eventsStatus: 'error', loadEvents })
  renderHook(useReturn)
  await act(async () => phone.returnToApp('active'))
  expect(loadEvents).toHaveBeenCalledWith('token')
  expect(phone.flushQueue).toHaveBeenCalled()
})
