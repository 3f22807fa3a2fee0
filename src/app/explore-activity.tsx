import { useLocalSearchParams } from 'expo-router'
import { ExploreActivityScreen } from '@/discover/activity/ExploreActivityScreen'

export default function ExploreActivityRoute() {
  return <ExploreActivityScreen {...useLocalSearchParams<'/explore-activity'>()} />
}
