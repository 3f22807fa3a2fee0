/*
 * Frames the list of notices for a signed-in user, with pulling and marking everything read wired
 * in from useNoticeList. The list itself takes its rows from the store, and the unread count from
 * the same store decides whether the top bar offers its action.
 */
import type { SignedInUser } from '@/session/authSession'
import { SignedInOnly } from '@/ui/SignedInOnly'
import { AppScreen } from '@/ui/screenKit'
import { NotificationFeed } from './NotificationFeed'
import { TopBar } from './noticeKit'
import { useNotificationStore } from './notificationStore'
import { useNoticeList } from './useNoticeList'

/**
 * Shared with the detail and settings pages, which show the same text to a signed-out user.
 */
export const SIGN_IN_FOR_NOTICES = '登录后可以收到报名结果、发车时间、成绩等通知。'

export const NotificationsScreen = () => (
  <SignedInOnly notice={SIGN_IN_FOR_NOTICES} header={<TopBar title="通知" />}>
    {(user) => <Notices user={user} />}
  </SignedInOnly>
)

function Notices({ user }: { user: SignedInUser }) {
  const unread = useNotificationStore((state) => state.unread)
  const { pull, readAll } = useNoticeList(user)
  return (
    <AppScreen compactTop compactBottom hideAuthButton {...pull}>
      <TopBar title="通知" action={unread > 0 ? { label: '全部已读', onPress: readAll } : undefined} />
      <NotificationFeed accessToken={user.accessToken} />
    </AppScreen>
  )
}
