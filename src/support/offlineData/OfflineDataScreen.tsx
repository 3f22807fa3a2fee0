/*
 * Puts two gates before the panel: a session, then a role that isPlatformManager accepts.
 * OfflineDataPanel is mounted only past both; a signed-in user with another role gets an
 * explanation in its place.
 */
import { useAuthStore } from '@/session/authStore'
import { SignedInOnly } from '@/ui/SignedInOnly'
import { EmptyState } from '@/ui/screenKit'
import { SettingsPage } from '@/ui/settingsKit'
import { isPlatformManager } from '../settings/platformManager'
import { OfflineDataPanel } from './OfflineDataPanel'

/** For those who look after the platform's devices: it shows what all users of the phone have left on it. */
export const OfflineDataScreen = () => (
  <SignedInOnly notice="平台管理员或活动组织者登录后，可以导出这台机器没传上去的数据。">
    {({ userId }) => <OfflineData userId={userId} />}
  </SignedInOnly>
)

function OfflineData({ userId }: { userId: string }) {
  // The gate above hands over the user id alone, so role and name are read from the session here.
  // An empty display name becomes null, like a missing one.
  const user = useAuthStore((state) => state.session?.user)
  return (
    <SettingsPage title="本机未上传数据" back="设置">
      {isPlatformManager(user?.platformRole) ? (
        <OfflineDataPanel userId={userId} displayName={user?.displayName || null} />
      ) : (
        <EmptyState
          icon="lock-closed-outline"
          title="只有平台管理员和活动组织者能打开这一页"
          body="这里有这台手机上所有账号的轨迹。补传自己的数据，请看「我的 → 数据同步」；需要导出时，请把手机交给组织方。"
        />
      )}
    </SettingsPage>
  )
}
