export interface GeoPoint {
  lat: number
  lng: number
}

const EARTH_DIAMETER_M = 12_742_000

const radians = (degrees: number): number => (degrees * Math.PI) / 180

/** Metres along the great circle between two places in degrees. */
export function distanceMeters(from: GeoPoint, to: GeoPoint): number {
  const h =
    Math.sin(radians(to.lat - from.lat) / 2) ** 2 +
    Math.cos(radians(from.lat)) * Math.cos(radians(to.lat)) * Math.sin(radians(to.lng - from.lng) / 2) ** 2
  // Rounding can carry h past 1 for two places on opposite sides of the earth.
  return EARTH_DIAMETER_M * Math.atan2(Math.sqrt(h), Math.sqrt(Math.max(0, 1 - h)))
}

/** The direction in which the way from one place to the other begins: north 0, east 90, below 360. */
export function bearingDegrees(from: GeoPoint, to: GeoPoint): number {
  const east = radians(to.lng - from.lng)
  const toLat = radians(to.lat)
  const fromLat = radians(from.lat)
  const angle = Math.atan2(
    Math.sin(east) * Math.cos(toLat),
    Math.cos(fromLat) * Math.sin(toLat) - Math.sin(fromLat) * Math.cos(toLat) * Math.cos(east),
  )
  return ((angle * 180) / Math.PI + 360) % 360
}
