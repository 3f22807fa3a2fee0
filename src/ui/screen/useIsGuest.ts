import { useContext } from 'react'
import { useAuthStore } from '@/session/authStore'
import { Browsing } from './browsing'

/** Nobody is signed in, as far as that can be known: without the user's consent no session is even looked for. */
export function useIsGuest(): boolean {
  const isBrowsing = useContext(Browsing)
  return useAuthStore((state) => !state.session && (state.isHydrated || isBrowsing))
}
