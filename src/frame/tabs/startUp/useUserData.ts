import { useEffect } from 'react'
import { useWorkbenchStore } from '@/events/workbenchStore'
import { useAuthStore } from '@/session/authStore'

/** Loads what belongs to the signed-in user, and clears it when there is none. */
export function useUserData(): void {
  const isHydrated = useAuthStore((state) => state.isHydrated)
  const accessToken = useAuthStore((state) => state.session?.accessToken)
  const userId = useAuthStore((state) => state.session?.user.id)

  useEffect(() => {
    if (!isHydrated) return
    const { hydrateCachedRoadbooks, loadEvents, reset } = useWorkbenchStore.getState()
    if (!userId || !accessToken) {
      reset()
      return
    }
    const load = async () => {
      await hydrateCachedRoadbooks(userId)
      // The user may have signed out, or somebody else in, while this waited.
      const { session } = useAuthStore.getState()
      if (session?.user.id === userId) await loadEvents(session.accessToken)
    }
    load().catch(() => {})
  }, [isHydrated, accessToken, userId])
}
