import { type Href, router, useFocusEffect, useLocalSearchParams, usePathname } from 'expo-router'
import { type NavigationState, useNavigation } from 'expo-router/react-navigation'
import { useCallback, useEffect } from 'react'
import { onBackKey } from '@/platform/screen/backKey'
import { keepsInMemory } from '@/platform/withoutReload'
import { hasSessionEnded, hasSignedOut, signedInUserId } from '@/session/signedInUser'
import { openTab, type Tab, tabHref } from './openTab'
import { wantToSignInAgain } from './signInAgain'

/** The page that sent the user to the sign-in forms, the tab that it lay on, and whose page it was. */
let origin: { page: Href; tab: Href | null; userId: string | null } | null = null
keepsInMemory('登录后回到原来页面的路', () => origin !== null)

/** Back to where the user came from, if a page sent them. Somebody else has no business there. */
function returnToOrigin(): boolean {
  if (!origin) return false
  const { page, tab, userId } = origin
  origin = null
  if (hasSignedOut(userId)) return false
  if (tab) router.navigate(tab)
  router.push(page)
  return true
}

/** The tab beneath the page that asks. */
function tabBeneath(state: NavigationState | undefined): Href | null {
  const tabs = state?.routes.find(({ name }) => name === '(tabs)')?.state
  const name = tabs?.routes[tabs.index ?? 0]?.name
  return name ? tabHref(name as Tab) : null
}

/**
 * Leads to the sign-in forms, and back to the page once somebody has signed in: the one that is named here, else the
 * one that asks. A tab stays where it is, one press away.
 */
export function useSignInFrom(): (page?: Href) => void {
  const navigation = useNavigation()
  const here = { pathname: usePathname(), params: useLocalSearchParams() } as Href
  return (page) => {
    const from = page ?? (router.canDismiss() ? here : null)
    origin = from && { page: from, tab: tabBeneath(navigation.getState()), userId: signedInUserId() }
    if (hasSessionEnded()) wantToSignInAgain(true)
    openTab('profile')
  }
}

/** For the tab with the sign-in forms. Who leaves it for another tab isn't taken back later. */
export function useReturnAfterSignIn(isSignedIn: boolean): void {
  useEffect(() => {
    if (isSignedIn) returnToOrigin()
  }, [isSignedIn])
  useFocusEffect(
    useCallback(() => {
      const stop = onBackKey(returnToOrigin)
      return () => {
        stop()
        origin = null
      }
    }, []),
  )
}
