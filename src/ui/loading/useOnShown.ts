import { useFocusEffect } from 'expo-router'
import { useCallback } from 'react'
import { onAppStateChange } from '@/platform/appState'
import { onNetworkReturn } from '@/platform/network'

/**
 * Each time the user gets to see the page: it opens, comes to the front again, or the app does with the page in front.
 * Also when the network returns while they look at it. Give it the same function as long as it loads the same.
 */
export function useOnShown(load: () => void): void {
  useFocusEffect(
    useCallback(() => {
      load()
      const stops = [onAppStateChange((state) => state === 'active' && load()), onNetworkReturn(load)]
      return () => {
        for (const stop of stops) stop()
      }
    }, [load]),
  )
}
