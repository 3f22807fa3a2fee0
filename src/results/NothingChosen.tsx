import { PageTopBar } from '@/ui/screen/PageTopBar'
import { AppScreen, EmptyState } from '@/ui/screenKit'

/** For a link that doesn't say whose results it means. */
export const NothingChosen = ({ what }: { what: '活动' | '赛段' }) => (
  <AppScreen compactTop hideAuthButton>
    <PageTopBar back="成绩" />
    <EmptyState icon="help-circle-outline" title={`没有指定${what}`} body={`请从赛事档案或${what}页面打开成绩。`} />
  </AppScreen>
)
