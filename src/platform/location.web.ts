import { desk } from './desk'
import type { LocationProviders, LocationReading } from './location'

export type { LocationProviders, LocationReading } from './location'

// The browser's own location service, or the simulated drive when the app runs on the desk.

const toReading = ({ coords, timestamp }: GeolocationPosition): LocationReading => ({
  coords: {
    latitude: coords.latitude,
    longitude: coords.longitude,
    altitude: coords.altitude,
    accuracy: coords.accuracy,
    altitudeAccuracy: coords.altitudeAccuracy,
    // A browser that stands still gives no number.
    heading: Number.isNaN(coords.heading) ? null : coords.heading,
    speed: coords.speed,
  },
  timestamp,
})

const available = desk !== null || 'geolocation' in navigator

export const locationServicesEnabled = async (): Promise<boolean> => available

export const locationProviders = async (): Promise<LocationProviders> => ({ available })

export async function watchPosition(
  onPosition: (position: LocationReading) => void,
  onError: (reason: string) => void,
): Promise<() => void> {
  if (desk) return desk.watch(onPosition)
  const watch = navigator.geolocation.watchPosition(
    (position) => onPosition(toReading(position)),
    (error) => onError(error.message),
    { enableHighAccuracy: true },
  )
  return () => navigator.geolocation.clearWatch(watch)
}

/** A browser keeps no past position apart from what it gives at once. */
export const lastKnownPosition = async (_limits: unknown): Promise<LocationReading | null> => desk?.last() ?? null

export function currentPosition(): Promise<LocationReading> {
  const simulated = desk?.last()
  if (simulated) return Promise.resolve(simulated)
  return new Promise((resolve, reject) => {
    navigator.geolocation.getCurrentPosition(
      (position) => resolve(toReading(position)),
      (error) => reject(new Error(error.message)),
      { maximumAge: 60_000 },
    )
  })
}
