import type { LocationReading, PositionPace } from './location'

const METRES_PER_DEGREE = 111_320

function metresBetween({ coords: a }: LocationReading, { coords: b }: LocationReading): number {
  const east = (b.longitude - a.longitude) * Math.cos((a.latitude * Math.PI) / 180)
  return Math.hypot(b.latitude - a.latitude, east) * METRES_PER_DEGREE
}

/** Positions never come to the ms: one that is this little too early is the awaited one. */
const EARLY_SHARE = 0.1

/** For sources that know no pace of their own: lets through what a phone's location service would. */
export function atPace(
  { intervalMs = 0, distanceM = 0 }: PositionPace,
  listener: (position: LocationReading) => void,
): (position: LocationReading) => void {
  let last: LocationReading | null = null
  return (position) => {
    if (last) {
      if (position.timestamp - last.timestamp < intervalMs * (1 - EARLY_SHARE)) return
      if (metresBetween(last, position) < distanceM) return
    }
    last = position
    listener(position)
  }
}
