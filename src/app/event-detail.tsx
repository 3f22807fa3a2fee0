/*
 * Spreads the parameters of the event page into its screen's props.
 */
import { EventDetailScreen } from '@/discover/event/EventDetailScreen'
import { usePageParams } from '@/ui/screen/pageParams'

export default function EventDetailRoute() {
  return <EventDetailScreen {...usePageParams<'/event-detail'>()} />
}
