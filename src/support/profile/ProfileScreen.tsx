import { useEffect } from 'react'
import { SignInForm } from '@/accounts/signIn/SignInForm'
import { SignInHeader } from '@/accounts/signIn/SignInHeader'
import { useSignIn } from '@/accounts/signIn/useSignIn'
import { ConsentRequiredNotice } from '@/consent/ConsentNotices'
import { usePrivacyStore } from '@/consent/privacyStore'
import { useAuthStore } from '@/session/authStore'
import { useSessionHasEnded } from '@/session/signedInUser'
import { useSignInAgain, wantToSignInAgain } from '@/ui/screen/signInAgain'
import { useReturnAfterSignIn } from '@/ui/screen/signInFrom'
import { AppScreen, SecondaryButton } from '@/ui/screenKit'
import { ListGroup, ListRow } from '@/ui/settingsKit'
import { HOST_EVENT } from './profileEntries'
import { SignedInProfile } from './SignedInProfile'

export function ProfileScreen() {
  const isBrowsing = usePrivacyStore((state) => state.status === 'browse')
  const isHydrated = useAuthStore((state) => state.isHydrated)
  const isSignedIn = useAuthStore((state) => state.session !== null)
  // Held here, so that what was typed is still there after a sign-out.
  const signIn = useSignIn()
  // The session stays until the next one is there: a drive on it goes on, also when no sign-in succeeds.
  const isExpired = useSessionHasEnded()
  // An ended session isn't back because nobody answers for a moment: its user may be reading the code in another app.
  const isBack = useAuthStore(({ session, connectionStatus }) => !session || connectionStatus === 'online')
  const signsInAgain = useSignInAgain((state) => state.isWanted) && !isBack
  useReturnAfterSignIn(isSignedIn && !isExpired && !signsInAgain)
  useEffect(() => {
    if (isBack) wantToSignInAgain(false)
  }, [isBack])

  if (isHydrated && isSignedIn && !isBrowsing && !signsInAgain) {
    return <SignedInProfile onSignInAgain={() => wantToSignInAgain(true)} />
  }
  return (
    <AppScreen compactTop hideAuthButton>
      {isBrowsing ? (
        <ConsentRequiredNotice what="登录和「我的」" />
      ) : signsInAgain ? (
        <>
          <SignInHeader
            title="重新登录"
            body="用原来的账号登录，会接着上传，正在记录的轨迹不会中断。换了别的账号，没传完的就只能由赛会工作人员导出。"
          />
          <SignInForm {...signIn} />
          <SecondaryButton label="暂不登录" icon="arrow-back-outline" onPress={() => wantToSignInAgain(false)} />
        </>
      ) : isHydrated ? (
        <>
          <SignInHeader title="我的Ranvik" body="记录你的探索，也管理你的出发。" />
          <SignInForm {...signIn} />
          <ListGroup>
            <ListRow {...HOST_EVENT} onPress={HOST_EVENT.opens} />
          </ListGroup>
        </>
      ) : (
        <SignInHeader title="正在确认账号状态" body="请稍候，正在恢复本地登录信息。" />
      )}
    </AppScreen>
  )
}
