import { useEffect } from 'react'
import { isDriveRecorded } from '@/capture/recordedDrive'
import { isStageRunActive } from '@/execution/executionStore'
import { isJourneyRunning } from '@/explore/liveJourney'
import { isAppActive, onAppStateChange } from '@/platform/appState'
import { onColorSchemeChange, systemColorScheme } from '@/platform/screen/colorScheme'
import { isClockHeld } from '@/tools/clock/clockStore'
import { resolveTheme } from '@/ui/palettes'
import { appearancePreference, applyAppearancePreference, loadAppearancePreference, themeName } from '@/ui/theme'

function followSystem() {
  if (!isAppActive() || resolveTheme('system', systemColorScheme()) === themeName) return
  // The next check after the drive catches up. A choice whose reload failed is not taken back.
  if (isDriveRecorded() || isStageRunActive() || isJourneyRunning()) return
  // A reload at dusk would end the stopwatch and cost the tripmaster the way that is driven meanwhile.
  if (isClockHeld()) return
  if (loadAppearancePreference() !== 'system') return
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
