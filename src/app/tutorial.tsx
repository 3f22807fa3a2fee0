/*
 * Shows a tutorial screen with the page's parameters as props.
 */
import { TutorialScreen } from '@/support/tutorials/TutorialScreen'
import { usePageParams } from '@/ui/screen/pageParams'

export default function TutorialRoute() {
  return <TutorialScreen {...usePageParams<'/tutorial'>()} />
}
