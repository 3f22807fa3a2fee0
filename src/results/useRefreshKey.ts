import { useEffect, useRef } from 'react'
import { askAgain } from '@/server/answers'

/** Each change of the key loads anew what is in sight. */
export function useRefreshKey(refreshKey: number): void {
  const loadedFor = useRef(refreshKey)
  useEffect(() => {
    if (loadedFor.current !== refreshKey) void askAgain()
    loadedFor.current = refreshKey
  }, [refreshKey])
}
