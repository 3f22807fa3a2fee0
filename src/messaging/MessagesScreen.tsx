import { ConsentRequiredNotice } from '@/consent/ConsentNotices'
import { usePrivacyStore } from '@/consent/privacyStore'
import { useAuthStore } from '@/session/authStore'
import { ScreenHeader } from '@/ui/covers'
import { AppScreen, EmptyState, LoginRequiredNotice } from '@/ui/screenKit'

/** The third tab. The notifications and the event's group will stand here. */
export function MessagesScreen() {
  const browsing = usePrivacyStore((state) => state.status === 'browse')
  const signedIn = useAuthStore((state) => state.session !== null)
  return (
    <AppScreen>
      <ScreenHeader title="消息" />
      {browsing ? (
        <ConsentRequiredNotice what="消息通知" />
      ) : signedIn ? (
        <EmptyState icon="chatbubbles-outline" title="消息还没有开放" body="这一版还不能接收组织方的通知。" />
      ) : (
        <LoginRequiredNotice />
      )}
    </AppScreen>
  )
}
