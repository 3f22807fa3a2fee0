import { AppScreen, EmptyState } from '@/ui/screenKit'
import { ResultsTopBar } from './resultsKit'

/** In place of the results, for a link that names no event or stage. */
export const NothingChosen = ({ what }: { what: '活动' | '赛段' }) => (
  <AppScreen compactTop hideAuthButton>
    <ResultsTopBar />
    <EmptyState icon="help-circle-outline" title={`没有指定${what}`} body={`请从赛事档案或${what}页面打开成绩。`} />
  </AppScreen>
)
