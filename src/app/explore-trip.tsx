export { ExploreTripScreen as default } from '@/explore/trip/ExploreTripScreen'
