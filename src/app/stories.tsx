import { useLocalSearchParams } from 'expo-router'
import { StoriesScreen } from '@/stories/StoriesScreen'

export default function StoriesRoute() {
  return <StoriesScreen {...useLocalSearchParams<'/stories'>()} />
}
