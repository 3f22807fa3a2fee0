import { useEffect } from 'react'
import { useSignedInUser } from '@/session/signedInUser'

/** Brings the signed-in user's notices up. */
export function NotificationBootstrap() {
  const user = useSignedInUser()
  useEffect(() => {
    if (!user) return
    let isOver = false
    const watching = import('./notificationWork').then(
      ({ watchNotifications }) => (isOver ? null : watchNotifications(user)),
      // Without its code the notices come when they are opened.
      () => null,
    )
    return () => {
      isOver = true
      void watching.then((stop) => stop?.())
    }
  }, [user])
  return null
}
