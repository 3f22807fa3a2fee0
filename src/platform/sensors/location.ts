import * as Location from 'expo-location'
import { Linking } from 'react-native'
import { onAppStateChange } from '../appState'
import { type CompassReading, turnedBy } from './compassReading'
import { type LocationReading, withoutUnknown } from './positionReading'
import { screenRotation } from './screenRotation'

export type { CompassReading } from './compassReading'
export type { LocationReading } from './positionReading'

/** How often and how exactly positions are wanted; as much of both as the phone can give when left out. */
export interface PositionPace {
  accuracy?: 'navigation' | 'high' | 'balanced'
  /** The shortest time between two positions. */
  intervalMs?: number
  /** The next position comes only after so many metres. */
  distanceM?: number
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

/**
 * Lets the system offer to turn its location services on. That dialog is Google's: a phone without it fails at once, with
 * the app still in front, and gets the system's settings. Rejects when neither is there, or the offer was declined.
 */
export async function turnLocationOn(): Promise<void> {
  let hasOffered = false
  const stop = onAppStateChange(() => {
    hasOffered = true
  })
  try {
    await Location.enableNetworkProviderAsync()
  } catch (error) {
    if (hasOffered) throw error
    await Linking.sendIntent('android.settings.LOCATION_SOURCE_SETTINGS')
  } finally {
    stop()
  }
}

const ACCURACY = {
  navigation: Location.Accuracy.BestForNavigation,
  high: Location.Accuracy.High,
  balanced: Location.Accuracy.Balanced,
}

/** Positions at the wanted pace. Resolves to the function that ends the watch. */
export async function watchPosition(
  onPosition: (position: LocationReading) => void,
  onError: (reason: string) => void,
  { accuracy = 'navigation', intervalMs = 100, distanceM = 0 }: PositionPace = {},
): Promise<() => void> {
  const watch = (mayShowUserSettingsDialog: boolean) =>
    Location.watchPositionAsync(
      {
        accuracy: ACCURACY[accuracy],
        timeInterval: intervalMs,
        distanceInterval: distanceM,
        mayShowUserSettingsDialog,
      },
      (position) => onPosition(withoutUnknown(position)),
      onError,
    )
  // The dialog is about finding positions by radio masts. Without it, or when it is declined, the satellites remain.
  const subscription = await watch(true).catch(() => watch(false))
  return () => subscription.remove()
}

/** The last position; null when none is recent and exact enough. */
export async function lastKnownPosition(limits: {
  maxAgeMs: number
  accuracyM: number
}): Promise<LocationReading | null> {
  const last = await Location.getLastKnownPositionAsync({ maxAge: limits.maxAgeMs, requiredAccuracy: limits.accuracyM })
  return last && withoutUnknown(last)
}

/** One position, soon rather than exact. */
export const currentPosition = async (): Promise<LocationReading> =>
  withoutUnknown(
    await Location.getCurrentPositionAsync({ accuracy: Location.Accuracy.Balanced, mayShowUserSettingsDialog: true }),
  )

/** Where the top of the screen points, by the phone's own compass. Resolves to the function that ends the watch. */
export async function watchCompass(onReading: (reading: CompassReading) => void): Promise<() => void> {
  const subscription = await Location.watchHeadingAsync((reading) => onReading(turnedBy(screenRotation(), reading)))
  return () => subscription.remove()
}
