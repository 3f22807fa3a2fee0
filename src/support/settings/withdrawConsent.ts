import { usePrivacyStore } from '@/consent/privacyStore'
import { appAlert } from '@/ui/dialogs/dialogs'
import { signOut } from '../signingOut/signOut'

async function withdrawConsent() {
  // Signed out first: a consent that is gone must not leave a session behind.
  if (await signOut()) await usePrivacyStore.getState().revoke()
}

export const askToWithdrawConsent = () =>
  appAlert('撤回隐私政策同意？', '撤回后会退出登录，只能浏览公开的活动和路线。之后想用完整功能，重新同意即可。', [
    { text: '取消', style: 'cancel' },
    { text: '撤回并退出登录', style: 'destructive', onPress: () => void withdrawConsent() },
  ])
