import { useEffect, useState } from 'react'
import { useIngestionStore } from '@/capture/ingestionStore'
import { offerToGoOn } from '@/capture/recordingDialogs'
import { useAuthStore } from '@/session/authStore'

/** Restores the user's unsent track. Returns the user for whom that has settled, successfully or not. */
export function useCaptureRestore(): string | null {
  const userId = useAuthStore((state) => (state.isHydrated ? (state.session?.user.id ?? null) : null))
  const [restoredUserId, setRestoredUserId] = useState<string | null>(null)

  useEffect(() => {
    if (!userId) return
    let current = true
    const settled = () => {
      if (!current) return
      setRestoredUserId(userId)
      offerToGoOn()
    }
    useIngestionStore.getState().hydrateOfflineQueue(userId).then(settled, settled)
    return () => {
      current = false
    }
  }, [userId])

  return restoredUserId
}
