import { useAuthStore } from '@/session/authStore'
import { appAlert } from '@/ui/dialogs/dialogs'

/** For buttons. False when the phone kept the session; the user is told, since nothing else would show it. */
export async function signOut(): Promise<boolean> {
  try {
    await useAuthStore.getState().logout()
    return true
  } catch {
    appAlert('退出登录没有成功', '手机没能清除登录信息，请再试一次。')
    return false
  }
}
