import { useEffect } from 'react'
import { recordDeviceEvent } from '@/capture/deviceEvents'
import { useIngestionStore } from '@/capture/ingestionStore'
import { shouldKeepCollecting } from '@/execution/executionState'
import { useExecutionStore } from '@/execution/executionStore'
import { onAppStateChange } from '@/platform/appState'
import { readBattery } from '@/platform/battery'

/** Beside a gap in the track the organiser finds whether the app was away, and whether the battery was at its end. */
async function journal(active: boolean): Promise<void> {
  const { trackId } = useIngestionStore.getState()
  if (!shouldKeepCollecting(useExecutionStore.getState().execution.status)) return
  const level = await readBattery().then(
    (reading) => reading?.level ?? null,
    () => null,
  )
  const battery = level === null ? null : Math.round(level * 100)
  recordDeviceEvent(trackId, active ? 'app_foreground' : 'app_background', { battery })
}

/**
 * Tells the ingestion store whether the app is in front; its watchdog only judges the GPS while it is. It goes with the
 * consent, and no position is taken after that.
 */
export function AppStateDiagnostics() {
  useEffect(() => {
    const { setAppActive, stop } = useIngestionStore.getState()
    const unsubscribe = onAppStateChange((state) => {
      if (state !== 'active' && state !== 'background') return
      setAppActive(state === 'active')
      void journal(state === 'active')
    })
    return () => {
      unsubscribe()
      stop().catch(() => {})
    }
  }, [])
  return null
}
