import { type Href, useRouter } from 'expo-router'
import { useEffect, useEffectEvent } from 'react'

/**
 * For pages that live on what the tabs bring up: the user's events, stages and runs. One that was opened first, by a
 * reload or by its address, gets the tabs beneath it, or with null gives way to them.
 */
export function useTabsBeneath(page: Href | null): void {
  const router = useRouter()
  const bringTabs = useEffectEvent(() => {
    if (router.canGoBack()) return
    router.replace('/(tabs)/trips')
    if (page) router.push(page)
  })
  useEffect(() => bringTabs(), [])
}
