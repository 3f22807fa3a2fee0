import { useLocalSearchParams } from 'expo-router'
import { ExploreRouteScreen } from '@/explore/catalogue/ExploreRouteScreen'

export default function ExploreRouteRoute() {
  return <ExploreRouteScreen {...useLocalSearchParams<'/explore-route'>()} />
}
