import { Fragment, type ReactNode, useEffect } from 'react'
import type { SignedInUser } from '@/session/authSession'
import { useAuthStore } from '@/session/authStore'
import { AppScreen, LoginRequiredNotice } from '@/ui/screenKit'

interface SignedInOnlyProps {
  /** What signing in is good for here. */
  notice: string
  children: (user: SignedInUser) => ReactNode
}

/**
 * A page that needs the user: an empty one until the session is read, the way to sign in without one. Another user
 * starts on a page of their own.
 */
export function SignedInOnly({ notice, children }: SignedInOnlyProps) {
  const { isHydrated, hydrate, session } = useAuthStore()
  useEffect(() => {
    if (!isHydrated) void hydrate()
  }, [isHydrated, hydrate])

  if (isHydrated && session) {
    const { accessToken, user } = session
    return <Fragment key={user.id}>{children({ userId: user.id, accessToken })}</Fragment>
  }
  return (
    <AppScreen compactTop hideAuthButton>
      {isHydrated && <LoginRequiredNotice showAction body={notice} />}
    </AppScreen>
  )
}
