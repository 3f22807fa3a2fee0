import { useEffect } from 'react'
import { usePrivacyStore } from '@/consent/privacyStore'
import { useSignedInUser } from '@/session/signedInUser'
import { checkDeletion } from '@/support/deletion/deletionCheck'

/** Once for each sign-in and each start of the app. */
export function useDeletionCheck(): void {
  const user = useSignedInUser()
  useEffect(() => {
    if (user && usePrivacyStore.getState().status === 'agreed') return checkDeletion(user)
  }, [user])
}
