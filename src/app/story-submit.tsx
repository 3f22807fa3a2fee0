/*
 * Renders the submit screen for stories with its page's parameters.
 */
import { StorySubmitScreen } from '@/stories/submissions/StorySubmitScreen'
import { usePageParams } from '@/ui/screen/pageParams'

export default function StorySubmitRoute() {
  return <StorySubmitScreen {...usePageParams<'/story-submit'>()} />
}
