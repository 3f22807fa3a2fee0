import { usePathname } from 'expo-router'
import { useEffect } from 'react'
import { useSignedInUser } from '@/session/signedInUser'
import { onceLoaded } from '@/ui/loading/onceLoaded'
import { PAGES } from '@/ui/screen/pages'

/** Pages above the tabs on which a user waits for a result, which comes with a notice. */
const RESULT_PAGES = ['/results-archive', '/result-event', '/result-stage', '/stage-complete']

/** Brings the signed-in user's notices up, and keeps them counted where that helps: on a stage the network is for the drive. */
export function NotificationBootstrap() {
  const user = useSignedInUser()
  useEffect(() => {
    if (!user) return
    return onceLoaded(
      () => import('./notificationWork'),
      ({ watchNotifications }) => watchNotifications(user),
    )
  }, [user])

  const path = usePathname()
  const isCounted = !(path in PAGES) || RESULT_PAGES.includes(path)
  useEffect(() => {
    if (!user || !isCounted) return
    return onceLoaded(
      () => import('../tabs/unreadNotices'),
      ({ keepCounted }) => keepCounted(user),
    )
  }, [user, isCounted])
  return null
}
