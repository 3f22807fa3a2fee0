import { useEffect } from 'react'
import { useIngestionStore } from '@/capture/ingestionStore'
import { onAppStateChange } from '@/platform/appState'

/** Tells the capture store whether the app is in front; its watchdog only judges the GPS while it is. */
export function AppStateDiagnostics() {
  useEffect(
    () =>
      onAppStateChange((state) => {
        if (state === 'active' || state === 'background') useIngestionStore.getState().setAppActive(state === 'active')
      }),
    [],
  )
  return null
}
