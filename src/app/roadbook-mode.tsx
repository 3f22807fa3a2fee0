import { useLocalSearchParams } from 'expo-router'
import { RoadbookModeScreen } from '@/execution/roadbookMode/RoadbookModeScreen'

export default function RoadbookModeRoute() {
  return <RoadbookModeScreen preview={useLocalSearchParams<'/roadbook-mode'>().preview === '1'} />
}
