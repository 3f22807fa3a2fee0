export { TripsScreen as default } from '@/discover/TripsScreen'
