import { useEffect } from 'react'
import { useIngestionStore } from '@/capture/ingestionStore'
import { usePrivacyStore } from '@/consent/privacyStore'
import { useWorkbenchStore } from '@/events/workbenchStore'
import { onAppStateChange } from '@/platform/appState'
import { useAuthStore } from '@/session/authStore'
import { currentAccessToken } from '@/session/signedInUser'

/** The network may have been missing when the events were to be loaded. */
async function reloadMissingEvents() {
  const { eventsStatus, loadEvents } = useWorkbenchStore.getState()
  const token = currentAccessToken()
  if (eventsStatus === 'error' && token) await loadEvents(token)
}

/**
 * On every return to the app: confirm the session first, then send what waits. The same when the server is reached
 * again, or takes the user's session again, while the app stays in front.
 */
export function useReturn(): void {
  useEffect(() => {
    const back = async () => {
      await useAuthStore.getState().revalidate()
      // Not waited for: roadbooks with their pictures may come with them, and the track must not stand behind those.
      void reloadMissingEvents()
      await useIngestionStore.getState().flushQueue()
    }
    const stopWatchingApp = onAppStateChange((state) => {
      if (state === 'active' && usePrivacyStore.getState().status === 'agreed') back().catch(() => {})
    })
    const stopWatchingSession = useAuthStore.subscribe((now, before) => {
      if (now.connectionStatus !== 'online' || before.connectionStatus === 'online') return
      void reloadMissingEvents()
      useIngestionStore
        .getState()
        .flushQueue()
        .catch(() => {})
    })
    return () => {
      stopWatchingApp()
      stopWatchingSession()
    }
  }, [])
}
