/*
 * Turns the parameters of the share page into props of its screen.
 */
import { ExploreShareScreen } from '@/explore/result/ExploreShareScreen'
import { usePageParams } from '@/ui/screen/pageParams'

export default function ExploreShareRoute() {
  return <ExploreShareScreen {...usePageParams<'/explore-share'>()} />
}
