import { useLocalSearchParams } from 'expo-router'
import { DiscoverSearchScreen } from '@/discover/search/DiscoverSearchScreen'

export default function DiscoverSearchRoute() {
  return <DiscoverSearchScreen {...useLocalSearchParams<'/discover-search'>()} />
}
