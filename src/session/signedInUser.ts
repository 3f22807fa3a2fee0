import { useMemo } from 'react'
import type { SignedInUser } from './authSession'
import { useAuthStore } from './authStore'

export const signedInUserId = (): string | null => useAuthStore.getState().session?.user.id ?? null

export const currentAccessToken = (): string | null => useAuthStore.getState().session?.accessToken ?? null

/** Whether a request would carry another user's token. Without a session it carries none, and the server decides. */
export const isOthersSession = (userId: string | null): boolean => {
  const signedIn = signedInUserId()
  return signedIn !== null && userId !== null && signedIn !== userId
}

/** The server takes nothing more of the user until they sign in again; what is on the phone goes on. */
export const hasSessionEnded = ({ connectionStatus } = useAuthStore.getState()): boolean =>
  connectionStatus === 'reauth_required'

export const useSessionHasEnded = (): boolean => useAuthStore(hasSessionEnded)

/** To be asked after each wait: whether the user for whom something began has signed out since. */
export const hasSignedOut = (userId: string | null): boolean => userId !== null && signedInUserId() !== userId

/**
 * For screens and effects: who is signed in, with a token that stays usable for as long as they are, since requests
 * carry the latest one in its place. The same record until another user signs in, so that a renewal reloads nothing.
 */
export function useSignedInUser(): SignedInUser | null {
  const userId = useAuthStore((state) => state.session?.user.id)
  return useMemo(() => {
    const accessToken = currentAccessToken()
    return userId === undefined || accessToken === null ? null : { userId, accessToken }
  }, [userId])
}
