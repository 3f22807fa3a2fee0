import { useLocalSearchParams } from 'expo-router'
import { StoryComposeScreen } from '@/stories/compose/StoryComposeScreen'

export default function StoryComposeRoute() {
  const params = useLocalSearchParams<'/story-compose'>()
  return <StoryComposeScreen {...params} />
}
