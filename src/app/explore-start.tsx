import { useLocalSearchParams } from 'expo-router'
import { ExploreStartScreen } from '@/explore/start/ExploreStartScreen'

export default function ExploreStartRoute() {
  return <ExploreStartScreen {...useLocalSearchParams<'/explore-start'>()} />
}
