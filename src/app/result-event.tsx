/*
 * Passes the parameters of the event result page on as props.
 */
import { ResultEventScreen } from '@/results/event/ResultEventScreen'
import { usePageParams } from '@/ui/screen/pageParams'

export default function ResultEventRoute() {
  return <ResultEventScreen {...usePageParams<'/result-event'>()} />
}
