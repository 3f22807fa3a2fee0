import { useEffect } from 'react'
import { usePrivacyStore } from '@/consent/privacyStore'
import { useAuthStore } from '@/session/authStore'
import { checkDeletion } from '@/support/deletion/deletionCheck'

/** Once for each access token: who signs in again is asked as well. */
export function useDeletionCheck(): void {
  const accessToken = useAuthStore((state) => state.session?.accessToken)
  useEffect(() => {
    if (accessToken && usePrivacyStore.getState().status === 'agreed') return checkDeletion(accessToken)
  }, [accessToken])
}
