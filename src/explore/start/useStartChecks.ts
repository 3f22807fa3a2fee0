import { useFocusEffect } from 'expo-router'
import { useCallback, useRef, useState } from 'react'
import { onAppStateChange } from '@/platform/appState'
import { type BatteryCheck, checkBattery } from '@/stage/precheck/batteryCheck'
import { checkLocation, fixLocation, type LocationCheck } from './locationCheck'

/** How the phone is prepared, looked at whenever the page comes to the front. */
export function useStartChecks() {
  const [location, setLocation] = useState<LocationCheck | null>(null)
  const [battery, setBattery] = useState<BatteryCheck | null>(null)
  const isFocused = useRef(false)

  const look = useCallback(() => {
    const show =
      <T>(set: (check: T) => void) =>
      (check: T) =>
        isFocused.current && set(check)
    void checkLocation().then(show(setLocation))
    void checkBattery().then(show(setBattery))
  }, [])
  useFocusEffect(
    useCallback(() => {
      isFocused.current = true
      look()
      // From the system's settings, where most of it is mended.
      const stop = onAppStateChange((state) => state === 'active' && look())
      return () => {
        isFocused.current = false
        stop()
      }
    }, [look]),
  )

  return {
    location,
    battery,
    /** The answer of now, which the page shows as well. */
    async lookAtLocation() {
      const check = await checkLocation()
      setLocation(check)
      return check
    },
    async mendLocation(check: LocationCheck) {
      await fixLocation(check).catch(() => {})
      look()
    },
  }
}
