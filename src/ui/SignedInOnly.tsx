import { Fragment, type ReactNode, useContext, useEffect } from 'react'
import type { SignedInUser } from '@/session/authSession'
import { useAuthStore } from '@/session/authStore'
import { useSignedInUser } from '@/session/signedInUser'
import { Browsing } from './screen/browsing'
import { PageTopBar } from './screen/PageTopBar'
import { useIsGuest } from './screen/useIsGuest'
import { AppScreen, LoginRequiredNotice } from './screenKit'

interface SignedInOnlyProps {
  /** What signing in is good for here. */
  notice: string
  /** Above the notice, in place of the way back. */
  header?: ReactNode
  /** Below the notice. */
  footer?: ReactNode
  children: (user: SignedInUser) => ReactNode
}

/**
 * A page that needs the user: an empty one until the session is read, the way to sign in without one. Another user
 * starts on a page of their own.
 */
export function SignedInOnly({ notice, header = <PageTopBar />, footer, children }: SignedInOnlyProps) {
  const isHydrated = useAuthStore((state) => state.isHydrated)
  const isBrowsing = useContext(Browsing)
  const user = useSignedInUser()
  const isGuest = useIsGuest()
  useEffect(() => {
    if (!isHydrated && !isBrowsing) void useAuthStore.getState().hydrate()
  }, [isHydrated, isBrowsing])

  if (isHydrated && user) return <Fragment key={user.userId}>{children(user)}</Fragment>
  return (
    <AppScreen compactTop hideAuthButton>
      {header}
      {isGuest && <LoginRequiredNotice showAction body={notice} />}
      {isGuest && footer}
    </AppScreen>
  )
}
