import { useLocalSearchParams } from 'expo-router'
import { EventDetailScreen } from '@/discover/event/EventDetailScreen'

export default function EventDetailRoute() {
  return <EventDetailScreen {...useLocalSearchParams<'/event-detail'>()} />
}
