import { useState } from 'react'
import { askAgain } from '@/server/answers'

/**
 * A page that is pulled down to load anew: everything that it shows, and what `more` loads besides. Gives what
 * `AppScreen` shows of it, for as long as that lasts.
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
