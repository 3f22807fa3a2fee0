import { useState } from 'react'

/** A page that is pulled down to load anew. Gives what `AppScreen` shows of it, for as long as that lasts. */
export function usePull(load: () => Promise<unknown>) {
  const [refreshing, setRefreshing] = useState(false)
  async function onRefresh() {
    setRefreshing(true)
    await load().catch(() => {})
    setRefreshing(false)
  }
  return { refreshing, onRefresh }
}
