import { RoadbookModeScreen } from '@/execution/roadbookMode/RoadbookModeScreen'
import { usePageParams } from '@/ui/screen/pageParams'

export default function RoadbookModeRoute() {
  return <RoadbookModeScreen preview={usePageParams<'/roadbook-mode'>().preview === '1'} />
}
