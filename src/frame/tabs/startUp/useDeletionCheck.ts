import { useEffect } from 'react'
import { usePrivacyStore } from '@/consent/privacyStore'
import { useAuthStore } from '@/session/authStore'
import { checkDeletion } from '@/support/deletion/deletionCheck'

/** Looks at each sign-in, also of the same user, whether the account is about to be deleted. */
export function useDeletionCheck(): void {
  const accessToken = useAuthStore((state) => state.session?.accessToken)
  useEffect(() => {
    if (accessToken && usePrivacyStore.getState().status === 'agreed') return checkDeletion(accessToken)
  }, [accessToken])
}
