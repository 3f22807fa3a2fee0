import { unreadOf, useNotificationStore } from '@/messaging/notifications/notificationStore'
import { watch } from '@/server/answers'
import { currentAccessToken, signedInUserId } from '@/session/signedInUser'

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

/** Keeps their number fresh: without push nobody else tells a crew that the organiser has written. */
export const keepCounted = (): (() => void) => watch(unreadOf(currentAccessToken() ?? ''), () => {})
