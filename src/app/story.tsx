import { useLocalSearchParams } from 'expo-router'
import { StoryScreen } from '@/stories/story/StoryScreen'

export default function StoryRoute() {
  return <StoryScreen {...useLocalSearchParams<'/story'>()} />
}
