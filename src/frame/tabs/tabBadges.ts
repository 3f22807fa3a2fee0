import { useEffect, useState } from 'react'
import { useAuthStore } from '@/session/authStore'
import { onceLoaded } from '@/ui/loading/onceLoaded'

type Watch<T> = (tell: (found: T) => void, userId: string) => () => void

/** What the signed-in user's tab bar tells; `nothing` without a user, and until the code that knows it is loaded. */
function useBadge<T extends boolean | number>(nothing: T, load: () => Promise<Watch<T>>): T {
  const userId = useAuthStore((state) => (state.isHydrated ? state.session?.user.id : undefined))
  const [found, setFound] = useState<T>(nothing)
  useEffect(() => {
    if (!userId) return
    const stop = onceLoaded(load, (watch) => watch(setFound, userId))
    return () => {
      stop()
      setFound(nothing)
    }
  }, [userId, load, nothing])
  return found
}

const newResults = async () => (await import('./newResults')).watchNewResults
const unreadNotices = async () => (await import('./unreadNotices')).watchUnread

/** Whether the user's event has a result that they haven't seen. */
export const useNewResult = () => useBadge<boolean>(false, newResults)

/** How many notices the user hasn't read. */
export const useUnreadNotices = () => useBadge<number>(0, unreadNotices)
