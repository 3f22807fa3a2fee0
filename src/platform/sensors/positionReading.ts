/** A position as the system's location service delivers it. */
export interface LocationReading {
  coords: {
    latitude: number
    longitude: number
    altitude: number | null
    accuracy: number | null
    altitudeAccuracy: number | null
    heading: number | null
    speed: number | null
  }
  /** ms since the epoch */
  timestamp: number
  /** A mock location provider made it. */
  mocked?: boolean
}

/** A phone that moves this fast has a course, so that a 0 is due north and not unknown. */
const MOVING_MPS = 1

/** The phone gives 0 for each value that it doesn't know. A speed of 0 stays: most often it is one. */
export const withoutUnknown = ({ coords, ...reading }: LocationReading): LocationReading => ({
  ...reading,
  coords: {
    ...coords,
    altitude: coords.altitude || null,
    accuracy: coords.accuracy || null,
    altitudeAccuracy: coords.altitudeAccuracy || null,
    heading: coords.heading || ((coords.speed ?? 0) >= MOVING_MPS ? coords.heading : null),
  },
})
