/*
 * Opens the wizard for a route contribution, with the parameters of its page as props.
 */
import { RouteContributeEditScreen } from '@/stories/contributions/wizard/RouteContributeEditScreen'
import { usePageParams } from '@/ui/screen/pageParams'

export default function RouteContributeEditRoute() {
  return <RouteContributeEditScreen {...usePageParams<'/route-contribute-edit'>()} />
}
