/*
 * Feeds the parameters of the route page to its screen's props.
 */
import { ExploreRouteScreen } from '@/explore/catalogue/ExploreRouteScreen'
import { usePageParams } from '@/ui/screen/pageParams'

export default function ExploreRouteRoute() {
  return <ExploreRouteScreen {...usePageParams<'/explore-route'>()} />
}
