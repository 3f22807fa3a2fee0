import { useEffect, useState } from 'react'
import { useAuthStore } from '@/session/authStore'

/** How many notices the signed-in user hasn't read. */
export function useUnreadNotices(): number {
  const userId = useAuthStore((state) => (state.isHydrated ? state.session?.user.id : undefined))
  const [unread, setUnread] = useState(0)

  useEffect(() => {
    if (!userId) return
    let isOver = false
    const watching = import('./unreadNotices').then(
      ({ watchUnread }) => (isOver ? null : watchUnread(userId, setUnread)),
      () => null,
    )
    return () => {
      isOver = true
      setUnread(0)
      void watching.then((stop) => stop?.())
    }
  }, [userId])
  return unread
}
