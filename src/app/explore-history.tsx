export { ExploreHistoryScreen as default } from '@/explore/history/ExploreHistoryScreen'
