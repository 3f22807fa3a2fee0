export { RouteContributeScreen as default } from '@/stories/contributions/RouteContributeScreen'
