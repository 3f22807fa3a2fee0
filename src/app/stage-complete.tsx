/*
 * Renders the screen for a completed stage with its page's parameters.
 */
import { StageCompleteScreen } from '@/stage/complete/StageCompleteScreen'
import { usePageParams } from '@/ui/screen/pageParams'

export default function StageCompleteRoute() {
  return <StageCompleteScreen {...usePageParams<'/stage-complete'>()} />
}
