import { useLocalSearchParams } from 'expo-router'
import { StagePenaltiesScreen } from '@/stage/penalties/StagePenaltiesScreen'

export default function StagePenaltiesRoute() {
  return <StagePenaltiesScreen {...useLocalSearchParams<'/stage-penalties'>()} />
}
