import { router, usePathname } from 'expo-router'
import { useEffect, useEffectEvent } from 'react'
import { isDriveRecorded } from '@/capture/recordedDrive'
import { isStageRunActive } from '@/execution/executionStore'
import { isJourneyRunning } from '@/explore/liveJourney'
import { isAppActive, onAppStateChange } from '@/platform/appState'
import { onColorSchemeChange, systemColorScheme } from '@/platform/screen/colorScheme'
import { lostByReload, mayReload, whenMayReload } from '@/platform/withoutReload'
import { isClockHeld } from '@/tools/clock/clockStore'
import { resolveTheme } from '@/ui/palettes'
import { isPageCovered } from '@/ui/sheets/SecondTapCover'
import { appearancePreference, applyAppearancePreference, loadAppearancePreference, themeName } from '@/ui/theme'

/** The phone has changed its scheme at a bad moment. */
let isPutOff = false

/** Above the tabs, or in a sheet, somebody may be in the middle of something. */
const isBadMoment = (path: string) =>
  lostByReload() !== '' || (path !== '/appearance' && (router.canDismiss() || isPageCovered()))

/** `again` is called for another look, when the answer to this one has to wait. */
function followSystem(path: string, again: () => void) {
  isPutOff = false
  if (!isAppActive() || resolveTheme('system', systemColorScheme()) === themeName) return
  // The next check after the drive catches up. A choice whose reload failed is not taken back.
  if (isDriveRecorded() || isStageRunActive() || isJourneyRunning()) return
  // A reload at dusk would end the stopwatch and cost the tripmaster the way that is driven meanwhile.
  if (isClockHeld()) return
  if (loadAppearancePreference() !== 'system') return
  // Mostly the sign-in is being renewed, since the user comes back to the app. By the end of that they may do anything.
  if (!mayReload()) return void whenMayReload().then(again)
  isPutOff = isBadMoment(path)
  if (!isPutOff) applyAppearancePreference('system').catch(() => {})
}

/** Under "follow the system" the app reloads with the other palette when the phone changes its scheme. */
export function SystemAppearanceWatcher() {
  const path = usePathname()
  const follow: () => void = useEffectEvent(() => followSystem(path, () => follow()))
  // biome-ignore lint/correctness/useExhaustiveDependencies: each way to another page may lead back to the tabs.
  useEffect(() => {
    if (isPutOff) follow()
  }, [path])
  useEffect(() => {
    if (appearancePreference !== 'system') return
    const stops = [onColorSchemeChange(() => follow()), onAppStateChange(() => follow())]
    return () => {
      for (const stop of stops) stop()
    }
  }, [])
  return null
}
