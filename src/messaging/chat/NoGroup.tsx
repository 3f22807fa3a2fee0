import { PageTopBar } from '@/ui/screen/PageTopBar'
import { AppScreen, EmptyState } from '@/ui/screenKit'

/** A page about a group that was opened without one. */
export const NoGroup = ({ title }: { title: string }) => (
  <AppScreen compactTop hideAuthButton>
    <PageTopBar title={title} home="messages" />
    <EmptyState icon="chatbubbles-outline" title="没有这个群" body="请从「消息」里打开活动群。" />
  </AppScreen>
)
