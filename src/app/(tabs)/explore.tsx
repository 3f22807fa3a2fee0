export { ExploreScreen as default } from '@/discover/landing/ExploreScreen'
