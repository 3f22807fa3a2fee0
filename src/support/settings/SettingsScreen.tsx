/*
 * Draws the settings page: most rows push another page, and a few act at once. What depends on the
 * user is read from the auth store during rendering, so the masked account, the device pages and
 * the leave buttons follow a change of session while the page is open. Without a session the
 * account shows as a dash and the leave buttons are absent.
 */
import { router } from 'expo-router'
import { openAppSettings } from '@/platform/otherApps/links'
import { useAuthStore } from '@/session/authStore'
import { useSessionHasEnded } from '@/session/signedInUser'
import { APPEARANCE_OPTIONS } from '@/ui/palettes'
import { openTab } from '@/ui/screen/openTab'
import { wantToSignInAgain } from '@/ui/screen/signInAgain'
import { PrimaryButton, SecondaryButton } from '@/ui/screenKit'
import { ListGroup, ListRow, SettingsPage } from '@/ui/settingsKit'
import { appearancePreference } from '@/ui/theme'
import { resolveAppVersion } from '../about/appVersion'
import { signOut } from '../signingOut/signOut'
import { useHasUpdate } from '../updates/updateStore'
import { maskIdentity } from './maskIdentity'
import { isPlatformManager } from './platformManager'
import { askToWithdrawConsent } from './withdrawConsent'

/**
 * Looked up once, when the module loads; undefined if no option has the preferred value.
 */
const appearanceLabel = APPEARANCE_OPTIONS.find(({ value }) => value === appearancePreference)?.label

export function SettingsScreen() {
  const { push } = router
  // Selecting just the user keeps other changes in the auth store, such as connectionStatus, from
  // redrawing the page through this hook.
  const user = useAuthStore((state) => state.session?.user)
  // useHasUpdate is called inside this JSX. It has to stay outside the condition around the device
  // rows, because hooks must run in the same order on each render.
  return (
    <SettingsPage title="设置" back="我的">
      <ListGroup title="账号与安全">
        <ListRow icon="person-outline" label="登录账号" value={maskIdentity(user?.identityValue)} />
        <ListRow icon="person-remove-outline" label="注销账号" onPress={() => push('/account-delete')} />
      </ListGroup>
      <ListGroup title="隐私">
        <ListRow
          icon="lock-closed-outline"
          label="系统权限"
          value="定位、相机、相册"
          onPress={() => void openAppSettings().catch(() => {})}
        />
        <ListRow icon="list-outline" label="个人信息收集清单" onPress={() => push('/collected-info')} />
        <ListRow icon="share-social-outline" label="第三方信息共享清单" onPress={() => push('/third-party-sdks')} />
        <ListRow icon="reader-outline" label="隐私政策与用户协议" onPress={() => push('/policies')} />
        <ListRow icon="arrow-undo-outline" label="撤回隐私政策同意" onPress={askToWithdrawConsent} />
      </ListGroup>
      <ListGroup title="通用">
        <ListRow icon="contrast-outline" label="外观" value={appearanceLabel} onPress={() => push('/appearance')} />
        {isPlatformManager(user?.platformRole) ? (
          <>
            <ListRow icon="tablet-portrait-outline" label="本机资产编号" onPress={() => push('/device-asset')} />
            <ListRow icon="server-outline" label="本机未上传数据" onPress={() => push('/offline-data')} />
          </>
        ) : null}
        <ListRow
          icon="information-circle-outline"
          label="关于Ranvik"
          value={resolveAppVersion()}
          dot={useHasUpdate() && '有新版本'}
          onPress={() => push('/about')}
        />
      </ListGroup>
      {user ? <LeaveButtons /> : null}
    </SettingsPage>
  )
}

/**
 * A component of its own, so that useSessionHasEnded runs only while there is a user.
 */
function LeaveButtons() {
  const isExpired = useSessionHasEnded()
  async function leave() {
    // False means that the user is still signed in, so the page stays where it is.
    if (await signOut()) openTab('profile')
  }
  // The session stays until the next one is there: a drive on it goes on.
  function signInAgain() {
    // Set before the tab opens, so the wish already stands when the profile comes up.
    wantToSignInAgain(true)
    openTab('profile')
  }
  return (
    <>
      {isExpired ? <PrimaryButton icon="log-in-outline" label="重新登录" onPress={signInAgain} /> : null}
      <SecondaryButton icon="log-out-outline" label="退出登录" onPress={leave} />
    </>
  )
}
