// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { beforeEach, expect, test } from 'vitest'
import { useAuthStore } from '@/session/authStore'
import { location, router } from '../../../test/expoRouter'
import { useReturnAfterSignIn, useSignInFrom } from './signInFrom'

/**
 * Only the user's id and the connection status matter here, so the rest of the session is left out
 * and the type silenced.
 */
const as = (id: string, connectionStatus: 'online' | 'reauth_required') =>
  useAuthStore.setState({ connectionStatus, session: { user: { id } } as never })

// With something to dismiss, `useSignInFrom` takes the asking page as the origin; otherwise it
// would remember none.
beforeEach(() => {
  router.push.mockClear()
  router.canDismiss.mockReturnValue(true)
})

test.each([
  ['lin', 1],
  ['su', 0],
])('from a page of lin, whose session has ended, %s comes back to it %i times', (who, times) => {
  location.pathname = '/story'
  as('lin', 'reauth_required')
  const signInFrom = renderHook(useSignInFrom).result.current
  signInFrom()
  const { rerender } = renderHook(useReturnAfterSignIn, { initialProps: false })
  // Counts only the pushes that follow the sign-in.
  router.push.mockClear()
  act(() => as(who, 'online'))
  rerender(true)
  expect(router.push).toHaveBeenCalledTimes(times)
})
