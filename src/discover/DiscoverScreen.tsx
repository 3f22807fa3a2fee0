import { BrowseModeBanner } from '@/frame/consent/ConsentNotices'
import { ScreenHeader } from '@/ui/covers'
import { AppScreen, EmptyState } from '@/ui/screenKit'

export function DiscoverScreen() {
  return (
    <AppScreen>
      <ScreenHeader title="发现" subtitle="公开的活动和探索路线" />
      <BrowseModeBanner />
      <EmptyState icon="compass-outline" title="还没有公开的活动" body="有活动开放报名时，会显示在这里。" />
    </AppScreen>
  )
}
