import { recordDeviceEvent } from '@/capture/deviceEvents'
import { useIngestionStore } from '@/capture/ingestionStore'
import { exitApp } from '@/platform/appControl'
import { atMost } from '@/platform/patience'
import { RanvikTime } from '@/platform/sensors/ranvikTime'
import { whenMayReload } from '@/platform/withoutReload'

/** On a network that gives no answer the driver waits no longer than this. */
const LONGEST_WAIT_MS = 5000

/** The last remedy for a receiver that doesn't come back. The next start takes the stage up again. */
export async function restartAppForGps(): Promise<void> {
  const { trackId, prepareRestart } = useIngestionStore.getState()
  recordDeviceEvent(trackId, 'manual_restart')
  // The run itself is stored already; a full disk must not keep the driver here.
  await prepareRestart().catch(() => {})
  await atMost(LONGEST_WAIT_MS, whenMayReload())
  if (!restarts()) exitApp()
}

function restarts(): boolean {
  try {
    return RanvikTime?.restartApp?.() ?? false
  } catch {
    return false
  }
}
