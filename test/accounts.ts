import { changeUserBy, useAuthStore } from '@/session/authStore'

/** Demo accounts of the local server, by their phone numbers: a driver of some years, a newcomer, an administrator. */
export const LINYUAN = '13800000001'
export const SUHE = '13800000002'
export const ADMIN = '13800000009'

/** Whoever had the phone before hands it over unasked. */
export async function signIn(phone: string): Promise<void> {
  changeUserBy(async (change) => {
    await change()
    return true
  })
  await useAuthStore.getState().login({ identity: phone, password: 'ranvik-demo' })
}

/** What the frame does after a sign-in: until then nobody knows what of the user's drives waits to be sent. */
export async function restoreDrives(userId: string): Promise<void> {
  const { useIngestionStore } = await import('@/capture/ingestionStore')
  const { useExecutionStore } = await import('@/execution/executionStore')
  await useIngestionStore.getState().hydrateOfflineQueue(userId)
  const roadbook = { cachedRoadbookVersionId: null, cachedRoadbookChecksum: null }
  await useExecutionStore.getState().hydrate({ currentUserId: userId, ...roadbook })
}
