import { useEffect } from 'react'
import { useIngestionStore } from '@/capture/ingestionStore'
import { isAppActive, onAppStateChange } from '@/platform/appState'
import { onColorSchemeChange, systemColorScheme } from '@/platform/colorScheme'
import { resolveTheme } from '@/ui/palettes'
import { appearancePreference, applyAppearancePreference, themeName } from '@/ui/theme'
import { isStageRunActive } from '../activeRuns'

function followSystem() {
  if (!isAppActive() || resolveTheme('system', systemColorScheme()) === themeName) return
  // A reload would interrupt the run or the recording; the next check after it catches up.
  if (isStageRunActive() || useIngestionStore.getState().sourceStatus.started) return
  applyAppearancePreference('system').catch(() => {})
}

/** Under "follow the system" the app reloads with the other palette when the phone changes its scheme. */
export function SystemAppearanceWatcher() {
  useEffect(() => {
    if (appearancePreference !== 'system') return
    const stops = [onColorSchemeChange(followSystem), onAppStateChange(followSystem)]
    return () => {
      for (const stop of stops) stop()
    }
  }, [])
  return null
}
