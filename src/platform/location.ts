import * as Location from 'expo-location'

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

/** What the phone says of its location services; a provider's availability may be unknown. */
export interface LocationProviders {
  available: boolean
  gps?: boolean
  network?: boolean
  passive?: boolean
}

export const locationServicesEnabled = (): Promise<boolean> => Location.hasServicesEnabledAsync()

export async function locationProviders(): Promise<LocationProviders> {
  const status = await Location.getProviderStatusAsync()
  return {
    available: status.locationServicesEnabled,
    gps: status.gpsAvailable,
    network: status.networkAvailable,
    passive: status.passiveAvailable,
  }
}

/** Positions as often and as exact as the phone can. Resolves to the function that ends the watch. */
export async function watchPosition(
  onPosition: (position: LocationReading) => void,
  onError: (reason: string) => void,
): Promise<() => void> {
  const watch = (mayShowUserSettingsDialog: boolean) =>
    Location.watchPositionAsync(
      {
        accuracy: Location.Accuracy.BestForNavigation,
        timeInterval: 100,
        distanceInterval: 0,
        mayShowUserSettingsDialog,
      },
      onPosition,
      onError,
    )
  // The dialog is about finding positions by radio masts. Without it, or when it is declined, the satellites remain.
  const subscription = await watch(true).catch(() => watch(false))
  return () => subscription.remove()
}

/** Null when there is none that is recent and exact enough. */
export const lastKnownPosition = (limits: { maxAgeMs: number; accuracyM: number }): Promise<LocationReading | null> =>
  Location.getLastKnownPositionAsync({ maxAge: limits.maxAgeMs, requiredAccuracy: limits.accuracyM })

/** One position, soon rather than exact. */
export const currentPosition = (): Promise<LocationReading> =>
  Location.getCurrentPositionAsync({ accuracy: Location.Accuracy.Balanced, mayShowUserSettingsDialog: true })
