import { router } from 'expo-router'
import { useEffect } from 'react'
import { useAuthStore } from '@/session/authStore'
import { takeToolAfterLogin } from '@/tools/access/toolAccess'

/** Opens the tool that was chosen before the sign-in. */
export function PendingToolOpener() {
  const isSignedIn = useAuthStore(({ session }) => session !== null)
  useEffect(() => {
    const path = isSignedIn && takeToolAfterLogin()
    if (path) router.push(path)
  }, [isSignedIn])
  return null
}
