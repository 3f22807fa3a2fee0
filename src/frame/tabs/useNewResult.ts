import { useEffect, useState } from 'react'
import { useAuthStore } from '@/session/authStore'

/** Whether the trips tab gets a dot: the user's event has a result that they haven't seen. */
export function useNewResult(): boolean {
  const isHydrated = useAuthStore((state) => state.isHydrated)
  const userId = useAuthStore((state) => state.session?.user.id)
  const [isNew, setNew] = useState(false)

  useEffect(() => {
    if (!isHydrated || !userId) return
    let isOver = false
    const watching = import('./newResults').then(
      ({ watchNewResults }) => (isOver ? null : watchNewResults(userId, setNew)),
      // Without its code the dot stays away until the next start.
      () => null,
    )
    return () => {
      isOver = true
      setNew(false)
      void watching.then((stop) => stop?.())
    }
  }, [isHydrated, userId])
  return isNew
}
