import { useEffect, useState } from 'react'
import { useAuthStore } from '@/session/authStore'
import { onceLoaded } from '@/ui/loading/onceLoaded'

/** Whether the trips tab gets a dot: the user's event has a result that they haven't seen. */
export function useNewResult(): boolean {
  const userId = useAuthStore((state) => (state.isHydrated ? state.session?.user.id : undefined))
  const [isNew, setNew] = useState(false)

  useEffect(() => {
    if (!userId) return
    const stop = onceLoaded(
      () => import('./newResults'),
      ({ watchNewResults }) => watchNewResults(userId, setNew),
    )
    return () => {
      stop()
      setNew(false)
    }
  }, [userId])
  return isNew
}
