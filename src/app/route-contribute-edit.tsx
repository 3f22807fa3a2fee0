import { useLocalSearchParams } from 'expo-router'
import { RouteContributeEditScreen } from '@/stories/contributions/wizard/RouteContributeEditScreen'

export default function RouteContributeEditRoute() {
  return <RouteContributeEditScreen {...useLocalSearchParams<'/route-contribute-edit'>()} />
}
