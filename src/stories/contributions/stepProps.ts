import type { RouteDraft } from './routeDraft'
import type { RouteEditor } from './routeEditor'

/** What each step of the wizard gets: the editor, with a draft that is there. */
export interface StepProps extends RouteEditor {
  draft: RouteDraft
  accessToken: string
}
