/*
 * Adds two large routes to the local server's catalogue for the map measurements. Each copies a
 * known route, replaces some fields and is pushed onto the shared ROUTES list, so a second call in
 * the same process would add the same id again.
 */
import { metresBetween } from '../dev-server/events/route'
import { openCountry } from '../dev-server/events/stageRoute'
import { ACTIVITIES, type DemoRoute, ROUTES } from '../dev-server/explore/catalogue'

/** The route that the maps are measured with: 2,000 vertices and 60 places across open country. */
export function addLongRoute(): DemoRoute {
  const [activity] = ACTIVITIES
  const [known] = ROUTES
  if (!activity || !known) throw new Error('The local server has no routes')
  const line = openCountry({ lat: 40.1, lng: 94.2 }, 68, 3)
  const [model] = known.places
  if (!model) throw new Error('The route has no places')
  const places = Array.from({ length: 60 }, (_, index) => {
    // Every 33rd vertex gets a place: the last, index 59, takes vertex 1947 of about 2,000.
    const [lat, lng] = line[index * 33] ?? [0, 0]
    return { ...model, key: `long-${index}`, name: `第 ${index + 1} 站`, lat, lng, alongM: index * 800, photos: [] }
  })
  // The first point has no predecessor and is measured against itself, which adds 0.
  const lengthM = line.reduce((sum, point, index) => sum + metresBetween(line[index - 1] ?? point, point), 0)
  const route = { ...known, id: 'route-long', name: '长路线', mode: 'walk' as const, line, lengthM, places }
  ROUTES.push(route)
  return route
}

/** 250 km on foot, which nobody walks: its map has thousands of tiles. */
export function addRouteWithPack(): DemoRoute {
  const known = ROUTES.find(({ id }) => id === 'route-corridor')
  if (!known) throw new Error('The local server has no long route')
  const route = { ...known, id: 'route-pack', activityId: 'activity-yadan', mode: 'walk' as const }
  ROUTES.push(route)
  return route
}
