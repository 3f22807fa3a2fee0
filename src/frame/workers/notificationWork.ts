/*
 * Ties a signed-in user's notices to three occasions: the start, an incoming link and the return
 * of the network. The returned function ends both listeners, so it belongs to the end of that
 * user's session.
 */
import { markRead } from '@/messaging/notifications/notificationApi'
import { linkedNotification } from '@/messaging/notifications/notificationLinks'
import { useNotificationStore } from '@/messaging/notifications/notificationStore'
import { onNetworkReturn } from '@/platform/network'
import { onIncomingLink } from '@/platform/otherApps/incomingLinks'
import type { SignedInUser } from '@/session/authSession'

/** Registers the phone for the user's notices, and marks those that a link has opened. */
export function watchNotifications({ accessToken }: SignedInUser): () => void {
  const { registerPush, refreshUnread } = useNotificationStore.getState()
  const stops = [
    onIncomingLink((url) => {
      const id = linkedNotification(url)
      if (id)
        markRead(accessToken, { ids: [id] }).then(
          () => refreshUnread(accessToken),
          () => {},
        )
    }),
    onNetworkReturn(() => {
      // The phase is read at the moment of the return, not at the start, so a registration that
      // has succeeded or still runs is not repeated.
      if (useNotificationStore.getState().pushPhase === 'failed') void registerPush(accessToken)
    }),
  ]
  void registerPush(accessToken)
  return () => {
    for (const stop of stops) stop()
  }
}
