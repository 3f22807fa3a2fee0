export { WaypointsListScreen as default } from '@/execution/waypointsList/WaypointsListScreen'
