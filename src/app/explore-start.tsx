/*
 * Renders the start screen with the parameters that its page received.
 */
import { ExploreStartScreen } from '@/explore/start/ExploreStartScreen'
import { usePageParams } from '@/ui/screen/pageParams'

export default function ExploreStartRoute() {
  return <ExploreStartScreen {...usePageParams<'/explore-start'>()} />
}
