import type { Position } from './exploreTrip'

export const M_PER_DEGREE = 111_320

/** On a flat earth, which is good for the distances of a day out. */
export function approxDistanceM(a: Position, b: Position): number {
  const latitude = ((a.lat + b.lat) * Math.PI) / 360
  return Math.hypot((b.lng - a.lng) * M_PER_DEGREE * Math.cos(latitude), (b.lat - a.lat) * M_PER_DEGREE)
}

// The same function under the names of what it measures: to a point, from one fix to the next, as the crow flies.
export { approxDistanceM as distanceTo, approxDistanceM as stepDistanceM, approxDistanceM as straightM }
