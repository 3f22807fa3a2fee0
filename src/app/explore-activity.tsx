/*
 * Connects the activity page to its screen, which gets the page parameters as props.
 */
import { ExploreActivityScreen } from '@/discover/activity/ExploreActivityScreen'
import { usePageParams } from '@/ui/screen/pageParams'

export default function ExploreActivityRoute() {
  return <ExploreActivityScreen {...usePageParams<'/explore-activity'>()} />
}
