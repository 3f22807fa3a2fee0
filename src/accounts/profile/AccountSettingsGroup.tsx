/*
 * Lists the settings rows of the account, where a press opens a page or a policy, or starts
 * signing out. Two rows depend on the auth store: one needs a managing role, the other a session
 * that has to be renewed. Withdrawing consent takes the longest path, from a dialog through
 * signing out to the privacy store.
 */
import { useRouter } from 'expo-router'
import { openPolicyReader } from '@/consent/policies/policyReader'
import { usePrivacyStore } from '@/consent/privacyStore'
import { useAuthStore } from '@/session/authStore'
import { appAlert } from '@/ui/dialogs/dialogs'
import { APPEARANCE_OPTIONS } from '@/ui/palettes'
import { ListGroup, ListRow } from '@/ui/settingsKit'
import { appearancePreference } from '@/ui/theme'
import { signOut } from '../signOut'

/** Platforms hand out devices of their own; those who look after them see the device's page. */
const isPlatformManager = (role?: string) => role === 'platform_admin' || role === 'event_organizer'

/**
 * Worked out once, when the module loads, and not on each render; undefined if no option matches
 * the preference.
 */
const appearanceLabel = APPEARANCE_OPTIONS.find(({ value }) => value === appearancePreference)?.label

/**
 * If signing out reports no success, the consent stays as it was, so the two steps cannot end with
 * a revoked consent and a live session.
 */
async function withdrawConsent() {
  // Signed out first: a consent that is gone must not leave a session behind.
  if (await signOut()) await usePrivacyStore.getState().revoke()
}

/**
 * Only the destructive button leads on to the withdrawal; cancelling has no handler and changes
 * nothing.
 */
const askToWithdrawConsent = () =>
  appAlert('撤回隐私政策同意？', '撤回后会退出登录，只能浏览公开的活动和路线。之后想用完整功能，重新同意即可。', [
    { text: '取消', style: 'cancel' },
    { text: '撤回并退出登录', style: 'destructive', onPress: () => void withdrawConsent() },
  ])

/** The account, its device and its privacy, down to signing out. */
export function AccountSettingsGroup({ onSignInAgain }: { onSignInAgain: () => void }) {
  const router = useRouter()
  // Undefined without a session, which hides the row for the device number.
  const role = useAuthStore((state) => state.session?.user.platformRole)
  const isExpired = useAuthStore((state) => state.connectionStatus === 'reauth_required')

  return (
    <ListGroup title="设置">
      <ListRow
        icon="contrast-outline"
        label="外观"
        value={appearanceLabel}
        onPress={() => router.push('/appearance')}
      />
      {isPlatformManager(role) ? (
        <ListRow icon="tablet-portrait-outline" label="本机资产编号" onPress={() => router.push('/device-asset')} />
      ) : null}
      <ListRow icon="reader-outline" label="隐私政策" onPress={() => openPolicyReader('privacy')} />
      <ListRow icon="document-text-outline" label="用户协议" onPress={() => openPolicyReader('terms')} />
      <ListRow icon="arrow-undo-outline" label="撤回隐私政策同意" onPress={askToWithdrawConsent} />
      <ListRow icon="person-remove-outline" label="注销账号" onPress={() => router.push('/account-delete')} />
      <ListRow icon="log-out-outline" label="退出登录" onPress={signOut} />
      {isExpired ? <ListRow icon="log-in-outline" label="重新登录" onPress={onSignInAgain} /> : null}
    </ListGroup>
  )
}
