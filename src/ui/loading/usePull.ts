import { useState } from 'react'
import { askAgain } from '@/server/answers'

/**
 * For a page that can be pulled down to load anew all that it shows, and what `more` loads besides. Gives what
 * `AppScreen` needs for it.
 */
export function usePull(more?: () => Promise<unknown>) {
  const [refreshing, setRefreshing] = useState(false)
  async function onRefresh() {
    setRefreshing(true)
    await Promise.allSettled([askAgain(), more?.()])
    setRefreshing(false)
  }
  return { refreshing, onRefresh }
}
