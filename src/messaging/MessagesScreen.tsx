/*
 * Decides what the messages tab shows, in a fixed order: somebody who only browses gets the
 * consent notice, somebody signed out the invitation to sign in, and a signed-in user the content.
 * The build flag `CHAT_ENABLED` picks that content and the wording around it.
 */
import { ConsentRequiredNotice } from '@/consent/ConsentNotices'
import { usePrivacyStore } from '@/consent/privacyStore'
import { CHAT_ENABLED } from '@/server/buildFlags'
import { TutorialHintCard } from '@/support/tutorials/TutorialHintCard'
import { ScreenHeader } from '@/ui/covers'
import { SignedInOnly } from '@/ui/SignedInOnly'
import { AppScreen } from '@/ui/screenKit'
import { SIGN_IN_FOR_NOTICES } from './notifications/NotificationsScreen'
import { ChatMessagesScreen } from './tab/ChatMessagesScreen'
import { NoticeOnlyMessagesScreen } from './tab/NoticeOnlyMessagesScreen'

/**
 * Chosen once when the module loads, so the component type stays the same between renders and its
 * state is kept.
 */
const Content = CHAT_ENABLED ? ChatMessagesScreen : NoticeOnlyMessagesScreen

/** The third tab. */
export function MessagesScreen() {
  const isBrowsing = usePrivacyStore((state) => state.status === 'browse')
  if (isBrowsing) {
    return (
      <AppScreen compactTop hideAuthButton>
        <ConsentRequiredNotice what={CHAT_ENABLED ? '活动群' : '消息通知'} />
      </AppScreen>
    )
  }
  return (
    <SignedInOnly
      notice={CHAT_ENABLED ? '登录后可以看到你所在的活动群。' : SIGN_IN_FOR_NOTICES}
      header={<ScreenHeader title="消息" />}
      footer={CHAT_ENABLED && <TutorialHintCard placement="messages_empty" />}
    >
      {(user) => <Content user={user} />}
    </SignedInOnly>
  )
}
