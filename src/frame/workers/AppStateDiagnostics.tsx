import { useEffect } from 'react'
import { useIngestionStore } from '@/capture/ingestionStore'
import { onAppStateChange } from '@/platform/appState'

/**
 * Tells the capture store whether the app is in front; its watchdog only judges the GPS while it is. It goes with the
 * consent, and no position is taken after that.
 */
export function AppStateDiagnostics() {
  useEffect(() => {
    const { setAppActive, stop } = useIngestionStore.getState()
    const unsubscribe = onAppStateChange((state) => {
      if (state === 'active' || state === 'background') setAppActive(state === 'active')
    })
    return () => {
      unsubscribe()
      stop().catch(() => {})
    }
  }, [])
  return null
}
