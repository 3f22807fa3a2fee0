import { useLocalSearchParams } from 'expo-router'
import { StorySubmitScreen } from '@/stories/submissions/StorySubmitScreen'

export default function StorySubmitRoute() {
  return <StorySubmitScreen {...useLocalSearchParams<'/story-submit'>()} />
}
