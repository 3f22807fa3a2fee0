import { useLocalSearchParams } from 'expo-router'
import { ShareCardScreen } from '@/results/share/ShareCardScreen'

export default function ShareCardRoute() {
  return <ShareCardScreen {...useLocalSearchParams<'/share-card'>()} />
}
