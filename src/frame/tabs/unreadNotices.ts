import { useNotificationStore } from '@/messaging/notifications/notificationStore'
import { signedInUserId } from '@/session/signedInUser'

/** Tells how many notices the user hasn't read. What it gives ends that, and forgets what belongs to the user. */
export function watchUnread(onChange: (unread: number) => void): () => void {
  const tell = () => onChange(useNotificationStore.getState().unread)
  const stop = useNotificationStore.subscribe(tell)
  tell()
  return () => {
    stop()
    // The tabs may just be drawn anew.
    if (signedInUserId() === null) useNotificationStore.getState().reset()
  }
}
