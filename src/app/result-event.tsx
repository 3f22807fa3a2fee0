import { useLocalSearchParams } from 'expo-router'
import { ResultEventScreen } from '@/results/event/ResultEventScreen'

export default function ResultEventRoute() {
  return <ResultEventScreen {...useLocalSearchParams<'/result-event'>()} />
}
