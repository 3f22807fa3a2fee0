import { type Href, useFocusEffect, useLocalSearchParams, usePathname, useRouter } from 'expo-router'
import { useCallback, useEffect } from 'react'
import { onBackKey } from '@/platform/screen/backKey'
import { useAuthStore } from '@/session/authStore'
import { useOpenTab } from './openTab'
import { wantToSignInAgain } from './signInAgain'

/** The page that sent the user to the sign-in forms. */
let origin: Href | null = null

function takeOrigin(): Href | null {
  const page = origin
  origin = null
  return page
}

/**
 * Leads to the sign-in forms, and back to the page once somebody has signed in: the one that is named here, else the
 * one that asks. A tab stays where it is, one press away.
 */
export function useSignInFrom(): (page?: Href) => void {
  const openTab = useOpenTab()
  const router = useRouter()
  const here = { pathname: usePathname(), params: useLocalSearchParams() } as Href
  return (page) => {
    origin = page ?? (router.canDismiss() ? here : null)
    if (useAuthStore.getState().connectionStatus === 'reauth_required') wantToSignInAgain(true)
    openTab('profile')
  }
}

/** For the tab with the sign-in forms. Who leaves it for another tab isn't taken back later. */
export function useReturnAfterSignIn(isSignedIn: boolean): void {
  const router = useRouter()
  useEffect(() => {
    const page = isSignedIn && takeOrigin()
    if (page) router.push(page)
  }, [isSignedIn, router])
  useFocusEffect(
    useCallback(() => {
      const stop = onBackKey(() => {
        const page = takeOrigin()
        if (page) router.push(page)
        return page !== null
      })
      return () => {
        stop()
        origin = null
      }
    }, [router]),
  )
}
