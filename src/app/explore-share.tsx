import { useLocalSearchParams } from 'expo-router'
import { ExploreShareScreen } from '@/explore/result/ExploreShareScreen'

export default function ExploreShareRoute() {
  return <ExploreShareScreen {...useLocalSearchParams<'/explore-share'>()} />
}
