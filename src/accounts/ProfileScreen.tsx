/*
 * Picks one of four views from the consent status and the auth store: the profile, the consent
 * notice, the sign-in form, or a waiting header until the session has been read.
 */
import { ConsentRequiredNotice } from '@/consent/ConsentNotices'
import { usePrivacyStore } from '@/consent/privacyStore'
import { useAuthStore } from '@/session/authStore'
import { AppScreen } from '@/ui/screenKit'
import { SignedInProfile } from './profile/SignedInProfile'
import { SignInForm } from './signIn/SignInForm'
import { SignInHeader } from './signIn/SignInHeader'
import { useSignIn } from './signIn/useSignIn'

export function ProfileScreen() {
  // Browsing outranks the session: someone signed in who only browses gets the notice, not the
  // profile.
  const isBrowsing = usePrivacyStore((state) => state.status === 'browse')
  const isHydrated = useAuthStore((state) => state.isHydrated)
  // Reduced to a boolean, so a new token within a session causes no render from here.
  const isSignedIn = useAuthStore((state) => state.session !== null)
  // Held here, so that what was typed is still there after a sign-out.
  const signIn = useSignIn()

  if (isHydrated && isSignedIn && !isBrowsing) return <SignedInProfile />
  return (
    <AppScreen compactTop hideAuthButton>
      {isBrowsing ? (
        <ConsentRequiredNotice what="登录和「我的」" />
      ) : isHydrated ? (
        <>
          <SignInHeader title="我的Ranvik" body="记录你的探索，也管理你的出发。" />
          <SignInForm {...signIn} />
        </>
      ) : (
        <SignInHeader title="正在确认账号状态" body="请稍候，正在恢复本地登录信息。" />
      )}
    </AppScreen>
  )
}
