/*
 * Mirrors the count from watchUnread in component state, once the session is hydrated, a user is
 * known and the lazily loaded module has arrived.
 */
import { useEffect, useState } from 'react'
import { useAuthStore } from '@/session/authStore'
import { onceLoaded } from '@/ui/loading/onceLoaded'

/** How many notices the signed-in user hasn't read. */
export function useUnreadNotices(): number {
  const userId = useAuthStore((state) => (state.isHydrated ? state.session?.user.id : undefined))
  const [unread, setUnread] = useState(0)

  useEffect(() => {
    if (!userId) return
    const stop = onceLoaded(
      () => import('./unreadNotices'),
      ({ watchUnread }) => watchUnread(setUnread),
    )
    return () => {
      // Stopped first, so that no late count follows the 0.
      stop()
      setUnread(0)
    }
  }, [userId])
  return unread
}
