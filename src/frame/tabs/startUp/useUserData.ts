import { useEffect } from 'react'
import { useWorkbenchStore } from '@/events/workbenchStore'
import { useAuthStore } from '@/session/authStore'
import { currentAccessToken, signedInUserId } from '@/session/signedInUser'

/** Loads what belongs to the signed-in user, and clears it when there is none. */
export function useUserData(): void {
  const isHydrated = useAuthStore((state) => state.isHydrated)
  const userId = useAuthStore((state) => state.session?.user.id)

  useEffect(() => {
    if (!isHydrated) return
    const { hydrateCachedRoadbooks, loadEvents, reset } = useWorkbenchStore.getState()
    if (!userId) {
      reset()
      return
    }
    const load = async () => {
      await hydrateCachedRoadbooks(userId)
      // The user may have signed out, or somebody else in, while this waited.
      const token = currentAccessToken()
      if (token && signedInUserId() === userId) await loadEvents(token)
    }
    load().catch(() => {})
  }, [isHydrated, userId])
}
