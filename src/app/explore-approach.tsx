/*
 * Renders the approach screen and hands it the parameters of its page as props.
 */
import { ExploreApproachScreen } from '@/explore/start/ExploreApproachScreen'
import { usePageParams } from '@/ui/screen/pageParams'

export default function ExploreApproachRoute() {
  return <ExploreApproachScreen {...usePageParams<'/explore-approach'>()} />
}
