import { useLocalSearchParams } from 'expo-router'
import { ExploreResultScreen } from '@/explore/result/ExploreResultScreen'

export default function ExploreResultRoute() {
  return <ExploreResultScreen {...useLocalSearchParams<'/explore-result'>()} />
}
