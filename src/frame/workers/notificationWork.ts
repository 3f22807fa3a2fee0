import { markRead } from '@/messaging/notifications/notificationApi'
import { linkedNotification } from '@/messaging/notifications/notificationLinks'
import { useNotificationStore } from '@/messaging/notifications/notificationStore'
import { onAppStateChange } from '@/platform/appState'
import { onNetworkReturn } from '@/platform/network'
import { onIncomingLink } from '@/platform/otherApps/incomingLinks'
import type { SignedInUser } from '@/session/authSession'

/** Registers the phone for the user's notices, keeps their count fresh, and marks those that a link has opened. */
export function watchNotifications({ accessToken }: SignedInUser): () => void {
  const { registerPush, refreshUnread } = useNotificationStore.getState()
  const refresh = () => void refreshUnread(accessToken)
  const stops = [
    onIncomingLink((url) => {
      const id = linkedNotification(url)
      if (id) markRead(accessToken, { ids: [id] }).then(refresh, () => {})
    }),
    onAppStateChange((state) => state === 'active' && refresh()),
    onNetworkReturn(() => {
      refresh()
      if (useNotificationStore.getState().pushPhase === 'failed') void registerPush(accessToken)
    }),
  ]
  void registerPush(accessToken)
  refresh()
  return () => {
    for (const stop of stops) stop()
  }
}
