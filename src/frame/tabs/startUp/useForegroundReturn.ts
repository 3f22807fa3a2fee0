import { useEffect } from 'react'
import { useAuthStore } from '@/accounts/session/authStore'
import { useIngestionStore } from '@/capture/ingestionStore'
import { usePrivacyStore } from '@/frame/consent/privacyStore'
import { onAppStateChange } from '@/platform/appState'

/** On every return to the app: confirm the session first, then send what waits. */
export function useForegroundReturn(): void {
  useEffect(
    () =>
      onAppStateChange((state) => {
        if (state !== 'active' || usePrivacyStore.getState().status !== 'agreed') return
        const back = async () => {
          await useAuthStore.getState().revalidate()
          await useIngestionStore.getState().flushQueue()
        }
        back().catch(() => {})
      }),
    [],
  )
}
