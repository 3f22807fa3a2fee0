/*
 * Gives the search screen whatever parameters its page was opened with, as props.
 */
import { DiscoverSearchScreen } from '@/discover/search/DiscoverSearchScreen'
import { usePageParams } from '@/ui/screen/pageParams'

export default function DiscoverSearchRoute() {
  return <DiscoverSearchScreen {...usePageParams<'/discover-search'>()} />
}
