import { useEffect } from 'react'
import { useSignedInUser } from '@/session/signedInUser'
import { onceLoaded } from '@/ui/loading/onceLoaded'

/** Brings the signed-in user's notices up. */
export function NotificationBootstrap() {
  const user = useSignedInUser()
  useEffect(() => {
    if (!user) return
    return onceLoaded(
      () => import('./notificationWork'),
      ({ watchNotifications }) => watchNotifications(user),
    )
  }, [user])
  return null
}
