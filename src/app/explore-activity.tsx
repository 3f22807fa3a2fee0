import { useLocalSearchParams } from 'expo-router'
import { ExploreActivityScreen } from '@/explore/activity/ExploreActivityScreen'

export default function ExploreActivityRoute() {
  return <ExploreActivityScreen {...useLocalSearchParams<{ activityId?: string; invite?: string }>()} />
}
