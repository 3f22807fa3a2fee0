import { useLocalSearchParams } from 'expo-router'
import { ResultStageScreen } from '@/results/stage/ResultStageScreen'

export default function ResultStageRoute() {
  return <ResultStageScreen {...useLocalSearchParams<'/result-stage'>()} />
}
