import { useEffect, useState } from 'react'
import { requestLocationWithRationale } from '@/consent/permissions/permissions'
import { usePrivacyStore } from '@/consent/privacyStore'
import { onAppStateChange } from '@/platform/appState'
import { locationPermission } from '@/platform/permissions'
import { useAuthStore } from '@/session/authStore'
import { acquireClock } from '../clock/clockStore'
import { acquireToolSensors } from '../toolSensors'
import { useToolsStore } from '../toolsStore'

export type ToolSessionState = 'checking' | 'consent' | 'login' | 'denied' | 'ready'

const useIsAgreed = () => usePrivacyStore(({ status }) => status === 'agreed')

/** Whether the position may be read; asked for once, as soon as nothing else is missing. */
function useLocationPermission(isWanted: boolean): boolean | null {
  const [granted, setGranted] = useState<boolean | null>(null)
  useEffect(() => {
    if (!isWanted) return
    let isOver = false
    const note = (status: { granted: boolean }) => isOver || setGranted(status.granted)
    requestLocationWithRationale().then(note, () => note({ granted: false }))
    // The user may come back from the system's settings.
    const stop = onAppStateChange((state) => {
      if (state === 'active') locationPermission.check().then(note, () => {})
    })
    return () => {
      isOver = true
      stop()
      setGranted(null)
    }
  }, [isWanted])
  return granted
}

/**
 * For a tool's page: what it still lacks. Once it is "ready", the sensors run (for a tool without `location` the
 * clock alone) for as long as the page is there.
 */
export function useToolSession({ location = true } = {}): ToolSessionState {
  const isAgreed = useIsAgreed()
  const isSignedIn = useAuthStore(({ session }) => session !== null)
  const isHydrated = useAuthStore((state) => state.isHydrated)
  const granted = useLocationPermission(location && isAgreed && isSignedIn)

  let state: ToolSessionState = 'ready'
  if (!isAgreed) state = 'consent'
  else if (location && !isSignedIn) state = isHydrated ? 'login' : 'checking'
  else if (location && !granted) state = granted === null ? 'checking' : 'denied'

  const isReady = state === 'ready'
  useEffect(() => {
    void useToolsStore.getState().hydrate()
  }, [])
  useEffect(() => {
    if (isReady) return location ? acquireToolSensors() : acquireClock()
  }, [isReady, location])
  return state
}

/** The open tools panel shows the time. */
export function usePanelClock(isOpen: boolean): void {
  const isAgreed = useIsAgreed()
  useEffect(() => {
    if (isOpen && isAgreed) return acquireClock()
  }, [isOpen, isAgreed])
}
