import { useLocalSearchParams } from 'expo-router'
import { StageCompleteScreen } from '@/stage/complete/StageCompleteScreen'

export default function StageCompleteRoute() {
  return <StageCompleteScreen {...useLocalSearchParams<'/stage-complete'>()} />
}
