/*
 * Passes the parameters of the stage result page on as props.
 */
import { ResultStageScreen } from '@/results/stage/ResultStageScreen'
import { usePageParams } from '@/ui/screen/pageParams'

export default function ResultStageRoute() {
  return <ResultStageScreen {...usePageParams<'/result-stage'>()} />
}
