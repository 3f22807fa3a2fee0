import type { RouteDraft } from '../routeDraft'

/** What the parts of this step need. */
export interface LineStepProps {
  draft: RouteDraft
  accessToken: string
  onChange: (fields: Partial<RouteDraft>) => void
  /** For a line that is on its way: the draft that it goes into when it arrives; null when it isn't wanted any more. */
  awaitLine: () => () => RouteDraft | null
}
