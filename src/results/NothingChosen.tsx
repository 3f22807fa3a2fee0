import { useGoBack } from '@/ui/screen/goBack'
import { AppScreen, EmptyState } from '@/ui/screenKit'
import { ResultsTopBar } from './resultsKit'

/** For a link that doesn't say whose results it means. */
export function NothingChosen({ what }: { what: '活动' | '赛段' }) {
  const goBack = useGoBack()
  return (
    <AppScreen compactTop hideAuthButton>
      <ResultsTopBar onBack={goBack} />
      <EmptyState icon="help-circle-outline" title={`没有指定${what}`} body={`请从赛事档案或${what}页面打开成绩。`} />
    </AppScreen>
  )
}
