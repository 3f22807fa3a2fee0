import { useLocalSearchParams } from 'expo-router'
import { ExploreActivityScreen } from '@/explore/catalogue/ExploreActivityScreen'

export default function ExploreActivityRoute() {
  return <ExploreActivityScreen {...useLocalSearchParams<'/explore-activity'>()} />
}
