import { usePrivacyStore } from '@/consent/privacyStore'
import { useAuthStore } from '@/session/authStore'

/** Nobody is signed in, as far as that can be known: without the user's consent no session is even looked for. */
export function useIsGuest(): boolean {
  const isBrowsing = usePrivacyStore((state) => state.status === 'browse')
  return useAuthStore((state) => !state.session && (state.isHydrated || isBrowsing))
}
