/*
 * Shows a story screen with the page's parameters as props.
 */
import { StoryScreen } from '@/stories/story/StoryScreen'
import { usePageParams } from '@/ui/screen/pageParams'

export default function StoryRoute() {
  return <StoryScreen {...usePageParams<'/story'>()} />
}
