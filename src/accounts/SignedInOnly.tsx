import { type ReactNode, useEffect } from 'react'
import { AppScreen, LoginRequiredNotice } from '@/ui/screenKit'
import { useAuthStore } from './session/authStore'

export interface SignedInUser {
  userId: string
  accessToken: string
}

interface SignedInOnlyProps {
  /** What signing in is good for here. */
  notice: string
  children: (user: SignedInUser) => ReactNode
}

/** A page that needs the user: an empty one until the session is read, the way to sign in without one. */
export function SignedInOnly({ notice, children }: SignedInOnlyProps) {
  const { isHydrated, hydrate, session } = useAuthStore()
  useEffect(() => {
    if (!isHydrated) void hydrate()
  }, [isHydrated, hydrate])

  if (isHydrated && session) return children({ userId: session.user.id, accessToken: session.accessToken })
  return (
    <AppScreen compactTop hideAuthButton>
      {isHydrated && <LoginRequiredNotice showAction body={notice} />}
    </AppScreen>
  )
}
