import { useLocalSearchParams } from 'expo-router'
import { StageTasksScreen } from '@/stage/hub/StageTasksScreen'

export default function StageTasksRoute() {
  return <StageTasksScreen {...useLocalSearchParams<'/stage-tasks'>()} />
}
