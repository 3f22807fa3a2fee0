export { EventsScreen as default } from '@/discover/eventsTab/EventsScreen'
