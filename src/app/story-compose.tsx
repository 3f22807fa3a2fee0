import { useLocalSearchParams } from 'expo-router'
import { StoryComposeScreen } from '@/stories/compose/StoryComposeScreen'

export default function StoryComposeRoute() {
  const params = useLocalSearchParams<{ eventId?: string; stageId?: string; exploreJourneyId?: string }>()
  return <StoryComposeScreen {...params} />
}
