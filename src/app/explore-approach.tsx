import { useLocalSearchParams } from 'expo-router'
import { ExploreApproachScreen } from '@/explore/start/ExploreApproachScreen'

export default function ExploreApproachRoute() {
  return <ExploreApproachScreen {...useLocalSearchParams<'/explore-approach'>()} />
}
