import { useChatStore } from '@/messaging/chat/chatStore'
import { useNotificationStore } from '@/messaging/notifications/notificationStore'
import { signedInUserId } from '@/session/signedInUser'

/** Tells how many notices the user hasn't read. What it gives ends that, and forgets what belongs to the user. */
export function watchUnread(userId: string, onChange: (unread: number) => void): () => void {
  const tell = () => onChange(useNotificationStore.getState().unread)
  const stop = useNotificationStore.subscribe(tell)
  tell()
  return () => {
    stop()
    // The tabs may just be drawn anew, and the next user's pages may have begun to load already.
    const user = signedInUserId()
    if (user === null) useNotificationStore.getState().reset()
    if (user !== userId && useChatStore.getState().userId === userId) void useChatStore.getState().reset()
  }
}
