import { nativeModule } from './nativeModules'
import { checkPermission, requestPermission } from './permissions'
import { type Position, phone } from './phone'
import { wait } from './run'

const watches = new Set<number>()
const compasses = new Set<number>()

const needPermission = () => {
  if (!phone.permissions.location.granted) {
    throw Object.assign(new Error('Not authorized to use location services'), { code: 'ERR_LOCATION_UNAUTHORIZED' })
  }
}

const needServices = () => {
  needPermission()
  if (!phone.locationOn) {
    const message = 'Location request failed due to unsatisfied device settings'
    throw Object.assign(new Error(message), { code: 'ERR_LOCATION_SETTINGS_UNSATISFIED' })
  }
}

const module = nativeModule('ExpoLocation', {
  getForegroundPermissionsAsync: () => checkPermission('location'),
  requestForegroundPermissionsAsync: () => requestPermission('location'),
  hasServicesEnabledAsync: async () => phone.locationOn,
  getProviderStatusAsync: async () => ({
    locationServicesEnabled: phone.locationOn,
    backgroundModeEnabled: true,
    gpsAvailable: phone.locationOn,
    networkAvailable: phone.locationOn,
    passiveAvailable: true,
  }),
  enableNetworkProviderAsync: async () => {
    phone.locationOn = true
  },
  async watchPositionImplAsync(id: number) {
    needServices()
    watches.add(id)
    // As soon as somebody wants to know, the phone looks where it is.
    void wait(0).then(() => {
      if (!phone.position || !watches.has(id)) return
      phone.position = { ...phone.position, timestamp: Date.now() }
      tellPosition(id)
    })
  },
  async watchDeviceHeading(id: number) {
    needPermission()
    compasses.add(id)
  },
  async removeWatchAsync(id: number) {
    watches.delete(id)
    compasses.delete(id)
  },
  async getLastKnownPositionAsync({ maxAge = Number.POSITIVE_INFINITY, requiredAccuracy = Number.POSITIVE_INFINITY }) {
    needPermission()
    const last = phone.position
    const isGood = last && Date.now() - last.timestamp <= maxAge && (last.coords.accuracy ?? 0) <= requiredAccuracy
    return isGood ? last : null
  },
  async getCurrentPositionAsync() {
    needServices()
    if (!phone.position) throw new Error('Current location is unavailable.')
    return phone.position
  },
})

const tellPosition = (watchId: number) => module.emit('Expo.locationChanged', { watchId, location: phone.position })

/** Whether the app gets each position from now on. */
export const isWatched = (): boolean => watches.size > 0

/** The phone is here now. */
export function moveTo(latitude: number, longitude: number, more: Partial<Position['coords']> = {}): void {
  const coords = {
    latitude,
    longitude,
    altitude: 1100,
    accuracy: 4,
    altitudeAccuracy: 6,
    heading: 90,
    speed: 12,
    ...more,
  }
  phone.position = { coords, timestamp: Date.now() }
  if (!phone.locationOn) return
  watches.forEach(tellPosition)
}

export function pointTo(degrees: number): void {
  const heading = { trueHeading: degrees, magHeading: degrees, accuracy: 3 }
  for (const watchId of compasses) module.emit('Expo.headingChanged', { watchId, heading })
}

/** With the app its watches end. */
export function endWatches(): void {
  watches.clear()
  compasses.clear()
}
