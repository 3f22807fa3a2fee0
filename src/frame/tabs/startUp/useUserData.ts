import { useEffect } from 'react'
import { useWorkbenchStore } from '@/events/workbenchStore'
import { restoreUserData } from '@/execution/run/restoreUserData'
import { useAuthStore } from '@/session/authStore'
import { currentAccessToken, signedInUserId } from '@/session/signedInUser'

/** Loads what belongs to the signed-in user, and clears it when there is none. */
export function useUserData(): void {
  const isHydrated = useAuthStore((state) => state.isHydrated)
  const userId = useAuthStore((state) => state.session?.user.id)

  useEffect(() => {
    if (!isHydrated) return
    const { loadEvents, reset } = useWorkbenchStore.getState()
    if (!userId) {
      reset()
      return
    }
    const load = async () => {
      await restoreUserData(userId)
      // The user may have signed out, or somebody else in, while this waited.
      const token = currentAccessToken()
      if (token && signedInUserId() === userId) await loadEvents(token)
    }
    load().catch(() => {})
  }, [isHydrated, userId])
}
