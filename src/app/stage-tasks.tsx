/*
 * Renders the task screen of a stage with its page's parameters.
 */
import { StageTasksScreen } from '@/stage/hub/StageTasksScreen'
import { usePageParams } from '@/ui/screen/pageParams'

export default function StageTasksRoute() {
  return <StageTasksScreen {...usePageParams<'/stage-tasks'>()} />
}
