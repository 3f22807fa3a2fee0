export { ExploreTripScreen as default } from '@/explore/tripScreen/ExploreTripScreen'
