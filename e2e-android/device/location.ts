import { nativeModule } from './nativeModules'
import { checkPermission, requestPermission } from './permissions'
import { type Position, phone } from './phone'
import { turnTo } from './reactNative'
import { wait } from './run'

const watches = new Set<number>()

const failure = (code: string, message: string) => Object.assign(new Error(message), { code })

const needPermission = () => {
  if (!phone.permissions.location.granted) {
    throw failure('ERR_LOCATION_UNAUTHORIZED', 'Not authorized to use location services')
  }
}

/** The dialog of Google's services, in which the user may switch the location on. It takes the app's place. */
function offerLocation(): void {
  if (phone.locationOn) return
  if (phone.acceptsLocationOffer !== null) for (const state of ['background', 'active'] as const) turnTo(state)
  if (!phone.acceptsLocationOffer) {
    const message = 'Location request failed due to unsatisfied device settings'
    throw failure('ERR_LOCATION_SETTINGS_UNSATISFIED', message)
  }
  phone.locationOn = true
}

interface Wishes {
  mayShowUserSettingsDialog?: boolean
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
  enableNetworkProviderAsync: async () => offerLocation(),
  async watchPositionImplAsync(id: number, { mayShowUserSettingsDialog = true }: Wishes) {
    needPermission()
    // Without the dialog the watch begins all the same, and is silent while the location is off.
    if (mayShowUserSettingsDialog) offerLocation()
    watches.add(id)
    void wait(0).then(() => lookAround(id))
  },
  /** This phone has no compass: a watch hears nothing. */
  async watchDeviceHeading() {},
  async removeWatchAsync(id: number) {
    needPermission()
    watches.delete(id)
  },
  async getLastKnownPositionAsync({ maxAge = Number.POSITIVE_INFINITY, requiredAccuracy = Number.POSITIVE_INFINITY }) {
    needPermission()
    const last = phone.position
    const isGood = last && Date.now() - last.timestamp <= maxAge && last.coords.accuracy <= requiredAccuracy
    return isGood ? last : null
  },
  async getCurrentPositionAsync({ mayShowUserSettingsDialog = true }: Wishes) {
    needPermission()
    if (mayShowUserSettingsDialog) offerLocation()
    if (phone.position && phone.locationOn) return phone.position
    throw failure('ERR_CURRENT_LOCATION_IS_UNAVAILABLE', 'Current location is unavailable.')
  },
})

/** Who has put the app away hears nothing. */
function tellPosition(watchId: number): void {
  if (!phone.locationOn || phone.state !== 'active') return
  module.emit('Expo.locationChanged', { watchId, location: phone.position })
}

/** As soon as somebody wants to know, the phone looks where it is. */
function lookAround(watchId: number): void {
  if (!phone.position || !watches.has(watchId)) return
  phone.position = { ...phone.position, timestamp: Date.now() }
  tellPosition(watchId)
}

/** The app is in front again. */
export const resumeWatches = (): void => watches.forEach(lookAround)

/** Whether the app gets each position from now on. */
export const isWatched = (): boolean => watches.size > 0

/** The phone is here now. What it doesn't know is 0. */
export function moveTo(latitude: number, longitude: number, more: Partial<Position['coords']> = {}): void {
  const { altitude = 1100, accuracy = 4, altitudeAccuracy = 6, heading = 90, speed = 12 } = more
  const coords = {
    latitude,
    longitude,
    altitude,
    // These are known to seven digits only.
    accuracy: Math.fround(accuracy),
    altitudeAccuracy: Math.fround(altitudeAccuracy),
    heading: Math.fround(heading),
    speed: Math.fround(speed),
  }
  phone.position = { coords, timestamp: Date.now(), mocked: false }
  watches.forEach(tellPosition)
}

/** With the app its watches end. */
export function endWatches(): void {
  watches.clear()
}
