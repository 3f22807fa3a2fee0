import { type Href, useFocusEffect, useRouter } from 'expo-router'
import { useCallback, useEffect } from 'react'
import { useOpenTab } from './openTab'

/** The page that sent the user to the sign-in forms. */
let origin: Href | null = null

/** Leads to the sign-in forms, and back to the page that is named here once somebody has signed in. */
export function useSignInFrom(): (page: Href) => void {
  const openTab = useOpenTab()
  return (page) => {
    origin = page
    openTab('profile')
  }
}

/** For the tab with the sign-in forms. Who leaves it without signing in isn't taken back later. */
export function useReturnAfterSignIn(isSignedIn: boolean): void {
  const router = useRouter()
  useEffect(() => {
    if (!isSignedIn || !origin) return
    const page = origin
    origin = null
    router.push(page)
  }, [isSignedIn, router])
  useFocusEffect(
    useCallback(
      () => () => {
        origin = null
      },
      [],
    ),
  )
}
