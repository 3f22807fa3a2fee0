import { useLocalSearchParams } from 'expo-router'
import { NotificationDetailScreen } from '@/messaging/notifications/NotificationDetailScreen'

export default function NotificationRoute() {
  return <NotificationDetailScreen {...useLocalSearchParams<'/notification'>()} />
}
