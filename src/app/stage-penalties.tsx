/*
 * Hands the parameters of the penalties page to its screen, unchanged, as props.
 */
import { StagePenaltiesScreen } from '@/stage/penalties/StagePenaltiesScreen'
import { usePageParams } from '@/ui/screen/pageParams'

export default function StagePenaltiesRoute() {
  return <StagePenaltiesScreen {...usePageParams<'/stage-penalties'>()} />
}
