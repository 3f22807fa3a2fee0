import { useLocalSearchParams } from 'expo-router'
import { TutorialScreen } from '@/support/tutorials/TutorialScreen'

export default function TutorialRoute() {
  return <TutorialScreen {...useLocalSearchParams<'/tutorial'>()} />
}
