/*
 * Shows one exploration result, with the page's parameters passed as props.
 */
import { ExploreResultScreen } from '@/explore/result/ExploreResultScreen'
import { usePageParams } from '@/ui/screen/pageParams'

export default function ExploreResultRoute() {
  return <ExploreResultScreen {...usePageParams<'/explore-result'>()} />
}
