import { useIsFocused } from 'expo-router'
import { useEffect, useState } from 'react'
import { isAppActive, onAppStateChange } from '@/platform/appState'

/** Whether the user looks at this page: nothing lies over it, and the app is in front. */
export function useInFront(): boolean {
  const isFocused = useIsFocused()
  const [isActive, setActive] = useState(isAppActive)
  useEffect(() => onAppStateChange((state) => setActive(state === 'active')), [])
  return isFocused && isActive
}
