import { useFocusEffect } from 'expo-router'
import { useCallback, useState } from 'react'
import { onAppStateChange } from '@/platform/appState'
import { type BatteryCheck, checkBattery } from '@/stage/precheck/batteryCheck'
import { checkLocation, fixLocation, type LocationCheck } from './locationCheck'

/** How the phone is prepared, looked at whenever the page comes to the front. */
export function useStartChecks() {
  const [location, setLocation] = useState<LocationCheck | null>(null)
  const [battery, setBattery] = useState<BatteryCheck | null>(null)

  const look = useCallback(() => {
    void checkLocation().then(setLocation)
    void checkBattery().then(setBattery)
  }, [])
  useFocusEffect(
    useCallback(() => {
      look()
      // Whoever comes back from the system's settings has mended something there.
      return onAppStateChange((state) => state === 'active' && look())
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
