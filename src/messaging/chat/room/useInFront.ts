import { useFocusEffect } from 'expo-router'
import { useCallback, useEffect, useState } from 'react'
import { isAppActive, onAppStateChange } from '@/platform/appState'

/** Whether the user looks at this page: nothing lies over it, and the app is in front. */
export function useInFront(): boolean {
  const [isFocused, setFocused] = useState(false)
  const [isActive, setActive] = useState(isAppActive)
  useFocusEffect(
    useCallback(() => {
      setFocused(true)
      return () => setFocused(false)
    }, []),
  )
  useEffect(() => onAppStateChange((state) => setActive(state === 'active')), [])
  return isFocused && isActive
}
