import { useEffect } from 'react'
import { RoadbookModeScreen } from '@/execution/roadbookMode/RoadbookModeScreen'
import { usePageParams } from '@/ui/screen/pageParams'

/** In a browser each page is a file of its own, and on a stage without network nobody can fetch one. */
const fetchPagesOfStage = () =>
  Promise.allSettled([import('./waypoints-list'), import('./stage-complete'), import('./stage-tasks')])

export default function RoadbookModeRoute() {
  useEffect(() => void fetchPagesOfStage(), [])
  return <RoadbookModeScreen preview={usePageParams<'/roadbook-mode'>().preview === '1'} />
}
