export { ExploreHistoryScreen as default } from '@/explore/result/ExploreHistoryScreen'
