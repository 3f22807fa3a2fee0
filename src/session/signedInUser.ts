import { useAuthStore } from './authStore'

export const signedInUserId = (): string | null => useAuthStore.getState().session?.user.id ?? null

export const currentAccessToken = (): string | null => useAuthStore.getState().session?.accessToken ?? null

/** Whether a request would carry another user's token. Without a session it carries none, and the server decides. */
export const isOthersSession = (userId: string | null): boolean => {
  const signedIn = signedInUserId()
  return signedIn !== null && userId !== null && signedIn !== userId
}
