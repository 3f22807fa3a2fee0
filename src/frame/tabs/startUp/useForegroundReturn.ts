import { useEffect } from 'react'
import { useIngestionStore } from '@/capture/ingestionStore'
import { usePrivacyStore } from '@/consent/privacyStore'
import { useWorkbenchStore } from '@/events/workbenchStore'
import { onAppStateChange } from '@/platform/appState'
import { useAuthStore } from '@/session/authStore'

/** The network may have been missing when they were to be loaded. */
async function reloadMissingEvents() {
  const { eventsStatus, loadEvents } = useWorkbenchStore.getState()
  const token = useAuthStore.getState().session?.accessToken
  if (eventsStatus === 'error' && token) await loadEvents(token)
}

/** On every return to the app: confirm the session first, then send what waits. */
export function useForegroundReturn(): void {
  useEffect(
    () =>
      onAppStateChange((state) => {
        if (state !== 'active' || usePrivacyStore.getState().status !== 'agreed') return
        const back = async () => {
          await useAuthStore.getState().revalidate()
          // Not waited for: roadbooks with their pictures may come with them, and the track must not stand behind those.
          void reloadMissingEvents()
          await useIngestionStore.getState().flushQueue()
        }
        back().catch(() => {})
      }),
    [],
  )
}
