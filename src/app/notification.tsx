/*
 * Renders the detail screen of a notification with the page's parameters as props.
 */
import { NotificationDetailScreen } from '@/messaging/notifications/NotificationDetailScreen'
import { usePageParams } from '@/ui/screen/pageParams'

export default function NotificationRoute() {
  return <NotificationDetailScreen {...usePageParams<'/notification'>()} />
}
