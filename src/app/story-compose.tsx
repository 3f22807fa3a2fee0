/*
 * Opens the compose screen, with each parameter of the page as a prop.
 */
import { StoryComposeScreen } from '@/stories/compose/StoryComposeScreen'
import { usePageParams } from '@/ui/screen/pageParams'

export default function StoryComposeRoute() {
  const params = usePageParams<'/story-compose'>()
  return <StoryComposeScreen {...params} />
}
