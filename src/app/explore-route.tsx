import { useLocalSearchParams } from 'expo-router'
import { ExploreRouteScreen } from '@/explore/route/ExploreRouteScreen'

export default function ExploreRouteRoute() {
  return <ExploreRouteScreen {...useLocalSearchParams<{ routeId?: string }>()} />
}
