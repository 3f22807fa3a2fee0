import { useAuthStore } from '@/session/authStore'

/** Demo accounts of the local server, by their phone numbers: a driver of some years, a newcomer, an administrator. */
export const LINYUAN = '13800000001'
export const SUHE = '13800000002'
export const ADMIN = '13800000009'

export const signIn = (phone: string): Promise<void> =>
  useAuthStore.getState().login({ identity: phone, password: 'ranvik-demo' })
