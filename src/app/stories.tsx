/*
 * Passes the parameters of the stories page to its screen.
 */
import { StoriesScreen } from '@/stories/StoriesScreen'
import { usePageParams } from '@/ui/screen/pageParams'

export default function StoriesRoute() {
  return <StoriesScreen {...usePageParams<'/stories'>()} />
}
